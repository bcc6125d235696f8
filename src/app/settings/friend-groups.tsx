export { FriendGroupsSettings as default } from '../../friends/groups/FriendGroupsSettings'
