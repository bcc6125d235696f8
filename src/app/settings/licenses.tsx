export { Licenses as default } from '../../settings/licenses/Licenses'
