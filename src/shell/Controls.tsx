import { MapSamples } from '../location/map/MapSamples'
import { PlaceControls } from '../location/PlaceControls'
import { isDevelopment } from '../platform/build'
import { ControlsPage } from '../ui/ControlsPage'
import { NotFound } from './NotFound'

const FEATURES = { Maps: MapSamples, Place: PlaceControls }

/** Every control in every state, for whoever works on them. */
export const Controls = isDevelopment ? () => <ControlsPage more={FEATURES} /> : NotFound
