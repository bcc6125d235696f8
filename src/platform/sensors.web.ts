import { lacks, onEmit, settingsOf } from './hook'
import { once } from './once'
import type { Sensors } from './sensors'

/** Feels only what a test emits. */
export const loadSensors = once<Sensors>(() =>
  lacks('sensors')
    ? null
    : {
        isAvailable: async () => true,
        requestPermission: async () => settingsOf('sensors').granted,
        listen: (_, reading) => onEmit('sensors', 'reading', reading),
      },
)
