export { CheckIn as default } from '../profile/interests/CheckIn'
