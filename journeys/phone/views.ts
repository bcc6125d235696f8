/** The native side of the renderer: it keeps the views that React asks for, and tells React what happens to them. */

// biome-ignore lint/suspicious/noExplicitAny: what comes out of the app's own world has no types here
export type Foreign = any

export interface Node {
  tag: number
  type: string
  props: Record<string, Foreign>
  /** React's own record of the view. */
  handle: Foreign
  children: Node[]
}
/** A view with those that it lies in, outermost first. */
export interface Found {
  node: Node
  within: Node[]
}
type Dispatch = (handle: unknown, event: string, payload: object) => void

const INSETS = { top: 24, bottom: 24, left: 0, right: 0 }

export function createViews(size: { width: number; height: number }) {
  const roots = new Map<number, Node[]>()
  const told = new WeakSet<object>()
  let dispatch: Dispatch = () => undefined
  const frame = { x: 0, y: 0, ...size }

  /** A view that asks for its size is told once; without it, much of the app draws nothing. */
  function layOut(node: Node): void {
    if (!told.has(node.handle)) {
      told.add(node.handle)
      if (node.type === 'RNCSafeAreaProvider') {
        setTimeout(dispatch, 0, node.handle, 'topInsetsChange', { insets: INSETS, frame })
      }
      if (node.props.onLayout) setTimeout(dispatch, 0, node.handle, 'topLayout', { layout: frame })
    }
    node.children.forEach(layOut)
  }

  const copy = (node: Node, props: object | null, children: Node[] = []): Node => ({
    ...node,
    props: props ? { ...node.props, ...props } : node.props,
    children: [...children],
  })

  const manager = {
    createNode: (tag: number, type: string, _root: number, props: object, handle: object): Node => ({
      tag,
      type,
      props: { ...props },
      handle,
      children: [],
    }),
    cloneNode: (node: Node) => copy(node, null, node.children),
    cloneNodeWithNewChildren: (node: Node, children?: Node[]) => copy(node, null, children),
    cloneNodeWithNewProps: (node: Node, props: object) => copy(node, props, node.children),
    cloneNodeWithNewChildrenAndProps: (node: Node, first: Foreign, second?: object) =>
      second ? copy(node, second, first) : copy(node, first),
    createChildSet: (): Node[] => [],
    appendChild(parent: Node, child: Node) {
      parent.children.push(child)
      return parent
    },
    appendChildToSet: (set: Node[], child: Node) => void set.push(child),
    completeRoot(root: number, set: Node[]) {
      roots.set(root, set)
      set.forEach(layOut)
    },
    registerEventHandler(handler: Dispatch) {
      dispatch = handler
    },
    measure: (_: Node, tell: (...box: number[]) => void) => tell(0, 0, size.width, size.height, 0, 0),
    measureInWindow: (_: Node, tell: (...box: number[]) => void) => tell(0, 0, size.width, size.height),
    measureLayout: (_: Node, _of: Node, _failed: () => void, tell: (...box: number[]) => void) =>
      tell(0, 0, size.width, size.height),
    getBoundingClientRect: () => [0, 0, size.width, size.height],
    compareDocumentPosition: () => 0,
    findNodeAtPoint: (_: Node, _x: number, _y: number, tell: (node: null) => void) => tell(null),
    findShadowNodeByTag_DEPRECATED: () => null,
    dispatchCommand() {},
    configureNextLayoutAnimation() {},
    sendAccessibilityEvent() {},
    setNativeProps() {},
    setIsJSResponder() {},
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268_435_456,
    unstable_getCurrentEventPriority: () => 32,
  }

  /** Every view, in reading order. */
  function all(): Found[] {
    const found: Found[] = []
    const visit = (node: Node, within: Node[]) => {
      found.push({ node, within })
      for (const child of node.children) visit(child, [...within, node])
    }
    for (const set of roots.values()) for (const node of set) visit(node, [])
    return found
  }

  return {
    manager,
    all,
    fire: (node: Node, event: string, payload: object = {}) =>
      dispatch(node.handle, event, { target: node.tag, ...payload }),
  }
}
