import type { Stack } from 'expo-router'
import type { ComponentProps } from 'react'
import { holdsWork } from './routes'

const CHAT = 'chat/[id]'

type Change = NonNullable<ComponentProps<typeof Stack>['UNSTABLE_router']>

/**
 * Whoever opens a chat that is still there further down goes back to it: else each banner that is followed would add a
 * screen. Only where something lies above it that would go with its screen, what was typed into a form, the chat opens
 * once more.
 * (`dangerouslySingular` moves a screen up instead of going back, and Android then draws those that it has moved without
 * their header.)
 */
export const oneScreenPerChat: Change = original => ({
  getStateForAction(state, action, options) {
    const { name, params } = Object(action.payload)
    const idOf = (route: { params?: object }) => String(Object(route.params).id)
    const routes = state.routes.slice(0, state.index + 1)
    const place = routes.findLastIndex(route => route.name === CHAT && idOf(route) === idOf({ params }))
    const above = routes.slice(place + 1)
    const wouldLose = above.some(({ name }) => name !== CHAT && holdsWork([name]))
    if (action.type !== 'NAVIGATE' || name !== CHAT || place < 0 || wouldLose) {
      return original.getStateForAction(state, action, options)
    }
    const goBack = { ...action, payload: { ...action.payload, pop: true } }
    const routeGetIdList = { ...options.routeGetIdList, [CHAT]: idOf }
    return original.getStateForAction(state, goBack, { ...options, routeGetIdList })
  },
})
