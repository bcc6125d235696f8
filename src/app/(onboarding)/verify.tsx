export { Verify as default } from '../../account/signIn/Verify'
