export { ReviewRequestScreen as default } from '../../account/ReviewRequestScreen'
