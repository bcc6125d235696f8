import type { ComponentProps, ComponentRef, Ref } from 'react'
import { Switch as NativeSwitch } from 'react-native'

export type SwitchProps = ComponentProps<typeof NativeSwitch> & {
  ref?: Ref<ComponentRef<typeof NativeSwitch>>
}

/** The platform's own. In a browser its thumb has another colour while it is on, unless told otherwise. */
export function Switch(props: SwitchProps) {
  const browser = { activeThumbColor: props.thumbColor }
  return <NativeSwitch {...browser} {...props} />
}
