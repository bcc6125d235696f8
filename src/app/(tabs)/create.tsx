export { CreateIntent as default } from '../../nearby/create/CreateIntent'
