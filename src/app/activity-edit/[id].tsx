export { ActivityEdit as default } from '../../activities/ActivityEdit'
