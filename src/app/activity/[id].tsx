export { ActivityPreviewScreen as default } from '../../activities/ActivityPreviewScreen'
