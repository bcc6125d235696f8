export { CheckIn as default } from '../profile/CheckIn'
