import type { Stack } from 'expo-router'
import type { ComponentProps } from 'react'
import { holdsFiles } from '../chat/unread/onScreen'
import { holdsWork } from './routes'

const CHAT = 'chat/[id]'

type Change = NonNullable<ComponentProps<typeof Stack>['UNSTABLE_router']>

/**
 * Whoever opens a chat that is still there further down goes back to it: else each banner that is followed would add a
 * screen, and what is on its way in one would be missing in the other. Only where something lies above it that would go
 * with its screen, what was typed into a form or a photo that is not sent, the chat opens once more.
 * (`dangerouslySingular` moves a screen up instead of going back, and Android then draws those that it has moved without
 * their header.)
 */
export const oneScreenPerChat: Change = original => ({
  getStateForAction(state, action, options) {
    const { name, params } = Object(action.payload)
    const idOf = (route: { params?: object }) => String(Object(route.params).id)
    const routes = state.routes.slice(0, state.index + 1)
    const place = routes.findLastIndex(route => route.name === CHAT && idOf(route) === idOf({ params }))
    const wouldLose = routes
      .slice(place + 1)
      .some(route => (route.name === CHAT ? holdsFiles(idOf(route)) : holdsWork([route.name])))
    if (action.type !== 'NAVIGATE' || name !== CHAT || place < 0 || wouldLose) {
      return original.getStateForAction(state, action, options)
    }
    const goBack = { ...action, payload: { ...action.payload, pop: true } }
    const routeGetIdList = { ...options.routeGetIdList, [CHAT]: idOf }
    return original.getStateForAction(state, goBack, { ...options, routeGetIdList })
  },
})
