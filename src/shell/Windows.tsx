import { Children, Component, type ReactNode } from 'react'
import { reportFailedScreen } from '../services/crashReports'
import { useComebacks } from '../ui/comeback'

interface WindowProps {
  comeback: number
  children: ReactNode
}

class Window extends Component<WindowProps, { hasFailed: boolean }> {
  state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  componentDidCatch(error: unknown) {
    reportFailedScreen(error)
  }

  componentDidUpdate({ comeback }: WindowProps) {
    if (this.state.hasFailed && comeback !== this.props.comeback) this.setState({ hasFailed: false })
  }

  render() {
    return this.state.hasFailed ? null : this.props.children
  }
}

/**
 * For what opens by itself above the screens. What can't be drawn is left out until the app comes back: nobody has
 * asked for it, and it would take every screen with it, at each start again.
 */
export function Windows({ children }: { children: ReactNode }) {
  const comeback = useComebacks()
  return Children.map(children, child => <Window comeback={comeback}>{child}</Window>)
}
