import { TitleOnly } from '../ui/TitleOnly'

export function TwoStepSettings() {
  return <TitleOnly title="twoStep.title" />
}
