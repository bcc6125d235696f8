import { accountCalls } from './calls/account'
import { activityCalls } from './calls/activities'
import { chatCalls } from './calls/chat'
import { hostCalls } from './calls/joining'
import { whereaboutsCalls } from './calls/places'
import { ownProfileCalls, profileCalls } from './calls/profile'
import { activityUploads, chatUploads, profileUploads } from './uploads'

// Every call of the server under the name of its group, wherever it is written down.

export const api = {
  ...accountCalls,
  ...ownProfileCalls,
  ...whereaboutsCalls,
  ...activityCalls,
  ...activityUploads,
  ...hostCalls,
}
export const profileApi = { ...profileCalls, ...profileUploads }
export const chatApi = { ...chatCalls, ...chatUploads }

export {
  appealsApi,
  dataExportApi,
  isMfaChallenge,
  legalApi,
  reportsApi,
  securityApi,
} from './calls/account'
export { activityQrApi, againApi, matchApi, type NearbyQuery, type ShareChannel } from './calls/activities'
export {
  appConfigApi,
  broadcastsApi,
  feedbackApi,
  holidayApi,
  notificationsApi,
  privacyApi,
  supportApi,
} from './calls/app'
export { chatsApi, type DeleteScope, dmApi, type MuteDuration, messageApi } from './calls/chat'
export { contactsApi, friendsApi, handshakeApi } from './calls/friends'
export { joinApi, meetupApi, nominationsApi, wishesApi } from './calls/joining'
export { activitiesApi } from './calls/myActivities'
export { placesApi, routesApi } from './calls/places'
export { checkAppVersion, checkRegion, fetchPublicAppConfig, track, trackPermission } from './calls/raw'
