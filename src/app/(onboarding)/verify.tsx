export { Verify as default } from '../../account/Verify'
