export { redirectSystemPath } from '../shell/invites/nativeIntent'
