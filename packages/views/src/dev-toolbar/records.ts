import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { create } from 'zustand'

/** The errors and requests since the toolbar was opened, oldest first. */
interface Records {
  errors: string[]
  requests: string[]
}

const LONGEST = 200

export const useRecordStore = create<Records>()(() => ({ errors: [], requests: [] }))

const add = (list: keyof Records, entries: string[]) =>
  useRecordStore.setState((held) => ({ [list]: [...held[list], ...entries].slice(-LONGEST) }))

/** Starts recording errors and requests. Returns a function that stops it. */
export function startRecording(): () => void {
  const stopped = new AbortController()
  const { signal } = stopped
  window.addEventListener('error', ({ error, message }) => add('errors', [messageOf(error ?? message)]), { signal })
  window.addEventListener('unhandledrejection', ({ reason }) => add('errors', [messageOf(reason)]), { signal })
  const write = console.error
  console.error = (...values: unknown[]) => {
    write(...values)
    // Components can log an error during render, when React doesn't allow updates of other components. The update is
    // therefore delayed.
    queueMicrotask(() => add('errors', [values.map(messageOf).join(' ')]))
  }
  const observer = new PerformanceObserver((list) => {
    const fetched = (list.getEntries() as PerformanceResourceTiming[]).filter(
      (entry) => entry.initiatorType === 'fetch',
    )
    // The query string is removed, because it can contain texts that users have written.
    if (fetched.length > 0)
      add(
        'requests',
        fetched.map(({ name }) => new URL(name).pathname),
      )
  })
  observer.observe({ type: 'resource' })
  return () => {
    stopped.abort()
    console.error = write
    observer.disconnect()
  }
}
