export { IdeasScreen as default } from '../../settings/IdeasScreen'
