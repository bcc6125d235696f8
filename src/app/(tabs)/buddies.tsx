export { Buddies as default } from '../../friends/Buddies'
