export { ReviewRequestScreen as default } from '../../account/safety/ReviewRequestScreen'
