export { AboutApp as default } from '../../settings/AboutApp'
