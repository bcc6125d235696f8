export { MfaScreen as default } from '../../account/signIn/MfaScreen'
