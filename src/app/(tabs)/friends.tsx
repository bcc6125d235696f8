export { Chats as default } from '../../chat/Chats'
