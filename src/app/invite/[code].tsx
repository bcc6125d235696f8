export { ShareLinkEntry as default } from '../../shell/ShareLinkEntry'
