export { ShareLinkEntry as default } from '../../shell/invites/ShareLinkEntry'
