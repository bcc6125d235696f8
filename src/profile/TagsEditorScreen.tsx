import { TitleOnly } from '../ui/TitleOnly'

export function ActivitiesEditor() {
  return <TitleOnly title="tags.activity.title" />
}

export function TopicsLoveEditor() {
  return <TitleOnly title="tags.topic_love.title" />
}

export function TopicsToAvoidEditor() {
  return <TitleOnly title="tags.topic_avoid.title" />
}
