export { ProfileEdit as default } from '../profile/ProfileEdit'
