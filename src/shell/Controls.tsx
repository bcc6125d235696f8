import { isDevelopment } from '../platform/build'
import { ControlsPage } from '../ui/ControlsPage'
import { NotFound } from './NotFound'

/** Every control in every state, for whoever works on them. */
export const Controls = isDevelopment ? ControlsPage : NotFound
