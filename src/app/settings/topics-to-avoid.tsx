export { TopicsToAvoidEditor as default } from '../../profile/interests/TagsEditorScreen'
