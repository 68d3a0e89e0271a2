import type { Awareness } from 'y-protocols/awareness'

type Listener = (...change: unknown[]) => void

/**
 * Returns an awareness object that emits "change" at most once per interval, with the latest change. Every caret
 * movement of any user is a change, and with many users all carets would be rendered hundreds of times per second.
 */
export function coalesceAwarenessChanges(awareness: Awareness, intervalMs = 50): Awareness {
  const collectors = new Map<Listener, { listener: Listener; stop: () => void }>()

  const collect = (listener: Listener) => {
    let latest: unknown[] = []
    let timer: ReturnType<typeof setTimeout> | undefined
    const report = () => {
      timer = undefined
      listener(...latest)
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
      const value: unknown = Reflect.get(target, name, target)
      return typeof value === 'function' ? value.bind(target) : value
    },
  })
}
