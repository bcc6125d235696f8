export { Licenses as default } from '../../settings/Licenses'
