export { ActivitiesEditor as default } from '../../profile/interests/TagsEditorScreen'
