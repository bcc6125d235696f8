import { TitleOnly } from '../ui/TitleOnly'

export function LabSettings() {
  return <TitleOnly title="lab.title" />
}
