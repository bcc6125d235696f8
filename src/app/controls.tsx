export { Controls as default } from '../shell/Controls'
