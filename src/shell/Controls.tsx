import { MapSamples } from '../location/samples/MapSamples'
import { PlaceControls } from '../location/samples/PlaceControls'
import { isDevelopment } from '../platform/build'
import { ControlsPage } from '../ui/ControlsPage'
import { NotFound } from './NotFound'

const FEATURES = { Maps: MapSamples, Place: PlaceControls }

/** Every control in every state, for whoever works on them. */
export const Controls = isDevelopment ? () => <ControlsPage more={FEATURES} /> : NotFound
