export { SessionsSettings as default } from '../../account/SessionsSettings'
