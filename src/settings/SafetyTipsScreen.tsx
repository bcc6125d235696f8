import { TitleOnly } from '../ui/TitleOnly'

export function SafetyTipsScreen() {
  return <TitleOnly title="safetyTips.title" />
}
