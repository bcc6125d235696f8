export { TopicsToAvoidEditor as default } from '../../profile/TagsEditorScreen'
