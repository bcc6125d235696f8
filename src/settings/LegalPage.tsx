import { type LegalDoc, LegalDocument } from '../account/LegalDocument'
import { Card } from '../ui/Card'
import { Screen } from '../ui/Screen'
import { LegalWebButton } from './LegalWebButton'

export function LegalPage({ doc }: { doc: LegalDoc }) {
  return (
    <Screen scroll>
      <LegalDocument doc={doc} />
      <Card rows>
        <LegalWebButton page={doc} />
      </Card>
    </Screen>
  )
}
