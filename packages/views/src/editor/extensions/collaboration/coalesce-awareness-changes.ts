import type { Awareness } from 'y-protocols/awareness'

type Listener = (...change: unknown[]) => void

/**
 * Returns an awareness object that emits "change" at most once per interval, with the latest change. Every caret
 * movement of any user is a change, and with many users all carets would be rendered hundreds of times per second.
 *
 * While `isComposing` returns true, the states stay the same: a caret that appears in the text where an input method is
 * composing would split its DOM node, and end the composition at the next change.
 */
export function coalesceAwarenessChanges(
  awareness: Awareness,
  isComposing: () => boolean = () => false,
  intervalMs = 50,
): Awareness {
  let shown = new Map(awareness.getStates())
  const getStates = () => {
    if (!isComposing()) shown = new Map(awareness.getStates())
    return shown
  }
  const collectors = new Map<Listener, { listener: Listener; stop: () => void }>()

  const collect = (listener: Listener) => {
    let latest: unknown[] = []
    let timer: ReturnType<typeof setTimeout> | undefined
    const report = () => {
      timer = isComposing() ? setTimeout(report, intervalMs) : undefined
      if (!timer) listener(...latest)
    }
    const collector = {
      listener: (...change: unknown[]) => {
        latest = change
        timer ??= setTimeout(report, intervalMs)
      },
      stop: () => clearTimeout(timer),
    }
    collectors.set(listener, collector)
    return collector.listener
  }

  const own = {
    on: (event: string, listener: Listener) => awareness.on(event, event === 'change' ? collect(listener) : listener),
    off: (event: string, listener: Listener) => {
      const collector = event === 'change' ? collectors.get(listener) : undefined
      collector?.stop()
      if (collector) collectors.delete(listener)
      awareness.off(event, collector?.listener ?? listener)
    },
  }
  return new Proxy(awareness, {
    get(target, name) {
      if (name === 'on' || name === 'off') return own[name]
      if (name === 'getStates') return getStates
      const value: unknown = Reflect.get(target, name, target)
      return typeof value === 'function' ? value.bind(target) : value
    },
  })
}
