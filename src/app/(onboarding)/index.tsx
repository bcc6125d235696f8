export { Welcome as default } from '../../account/signIn/Welcome'
