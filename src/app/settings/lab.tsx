export { LabSettings as default } from '../../settings/LabSettings'
