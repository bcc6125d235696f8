import type { BareKey } from '../i18n/i18n'

export interface Route {
  name: string
  /** A key of the catalogue; absent: no header at all. An empty title is a header without a text. */
  title?: BareKey | ''
  modal?: true
  /** Leaving it loses what was typed, or what is shown only once: nobody but the user leaves it. */
  holdsWork?: true
}

/** The screens of whoever is signed in, below the tabs. */
export const SIGNED_IN_ROUTES: Route[] = [
  { name: 'review-request/[id]', title: 'reviewRequest.title', holdsWork: true },
  { name: 'settings/index', title: 'settings.title' },
  { name: 'settings/activities', title: 'tags.activity.title', holdsWork: true },
  { name: 'settings/topics-love', title: 'tags.topic_love.title', holdsWork: true },
  { name: 'settings/topics-to-avoid', title: 'tags.topic_avoid.title', holdsWork: true },
  { name: 'settings/notifications', title: 'notificationSettings.title' },
  { name: 'settings/blocked', title: 'blockedScreen.title' },
  { name: 'settings/sessions', title: 'sessions.title' },
  { name: 'settings/two-step', title: 'twoStep.title', holdsWork: true },
  { name: 'settings/app-lock', title: 'appLock.title' },
  { name: 'settings/accessibility', title: 'a11y.title' },
  { name: 'settings/ideas', title: 'improvementIdeas.title', holdsWork: true },
  { name: 'settings/about', title: 'appInfo.title', holdsWork: true },
  { name: 'settings/licenses', title: 'licenses.title' },
  { name: 'settings/safety', title: 'safetyTips.title' },
  { name: 'settings/privacy', title: 'privacySettings.title' },
  { name: 'profile', title: 'tabs.profile' },
  { name: 'settings/friend-groups', title: 'friendGroups.title', holdsWork: true },
  { name: 'profile-edit', title: 'profileEdit.title', holdsWork: true },
  { name: 'chat/[id]', title: 'chat.title', holdsWork: true },
  { name: 'activity-edit/[id]', title: 'activityEdit.title', holdsWork: true },
  { name: 'activity/[id]', title: 'activityPreview.title' },
  { name: 'check-in', title: '', modal: true, holdsWork: true },
]

/** Open to everybody, signed in or not. */
export const OPEN_ROUTES: Route[] = [
  { name: 'a/[code]' },
  { name: 'invite/[code]' },
  { name: 'friend/[code]' },
  { name: 'legal/terms', title: 'legal.links.terms' },
  { name: 'legal/privacy', title: 'legal.links.privacy' },
  { name: 'settings/lab', title: 'lab.title' },
  { name: 'controls' },
  { name: '+not-found', title: 'notFound.title' },
]

/** By the segments of the route that is open. */
export function holdsWork(segments: readonly string[]): boolean {
  const open = segments.join('/')
  return SIGNED_IN_ROUTES.some(route => route.holdsWork && route.name === open)
}
