export { Nearby as default } from '../../nearby/Nearby'
