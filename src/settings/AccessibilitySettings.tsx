import { TitleOnly } from '../ui/TitleOnly'

export function AccessibilitySettings() {
  return <TitleOnly title="a11y.title" />
}
