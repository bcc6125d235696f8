export { FriendGroupsSettings as default } from '../../friends/FriendGroupsSettings'
