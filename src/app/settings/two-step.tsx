export { TwoStepSettings as default } from '../../account/TwoStepSettings'
