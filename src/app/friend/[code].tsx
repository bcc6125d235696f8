export { FriendLinkEntry as default } from '../../friends/meet/FriendLinkEntry'
