export { Friends as default } from '../../friends/Friends'
