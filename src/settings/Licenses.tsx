import { TitleOnly } from '../ui/TitleOnly'

export function Licenses() {
  return <TitleOnly title="licenses.title" />
}
