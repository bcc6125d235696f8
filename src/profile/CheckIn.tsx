import { TitleOnly } from '../ui/TitleOnly'

export function CheckIn() {
  return <TitleOnly title="interests.checkIn.title" />
}
