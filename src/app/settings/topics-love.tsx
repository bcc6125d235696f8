export { TopicsLoveEditor as default } from '../../profile/TagsEditorScreen'
