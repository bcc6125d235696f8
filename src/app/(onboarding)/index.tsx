export { Welcome as default } from '../../profile/Welcome'
