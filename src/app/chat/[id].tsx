export { ChatScreen as default } from '../../chat/room/ChatScreen'
