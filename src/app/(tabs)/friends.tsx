export { Friends as default } from '../../chat/Friends'
