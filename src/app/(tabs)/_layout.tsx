export { ScreenFailed as ErrorBoundary } from '../../shell/ScreenFailed'
export { TabsLayout as default } from '../../shell/TabsLayout'
