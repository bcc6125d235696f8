export { Activities as default } from '../../activities/Activities'
