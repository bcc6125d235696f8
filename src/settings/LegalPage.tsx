import { type LegalDoc, LegalDocument } from '../account/LegalDocument'
import { Screen } from '../ui/Screen'
import { LegalWebButton } from './LegalWebButton'

export function LegalPage({ doc }: { doc: LegalDoc }) {
  return (
    <Screen scroll>
      <LegalDocument doc={doc} />
      <LegalWebButton page={doc} />
    </Screen>
  )
}
