export { ActivitiesEditor as default } from '../../profile/TagsEditorScreen'
