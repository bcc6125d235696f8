export { LabSettings as default } from '../../settings/lab/LabSettings'
