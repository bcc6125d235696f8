export { TermsPage as default } from '../../settings/TermsPage'
