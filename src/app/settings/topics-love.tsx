export { TopicsLoveEditor as default } from '../../profile/interests/TagsEditorScreen'
