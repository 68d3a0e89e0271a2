import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { create } from 'zustand'

/** What went wrong and what was asked for since the toolbar came up, the oldest first. */
interface Records {
  errors: string[]
  requests: string[]
}

const LONGEST = 200

export const useRecordStore = create<Records>()(() => ({ errors: [], requests: [] }))

const add = (list: keyof Records, entries: string[]) =>
  useRecordStore.setState((held) => ({ [list]: [...held[list], ...entries].slice(-LONGEST) }))

/** Begins to record. Answers how to stop. */
export function startRecording(): () => void {
  const stopped = new AbortController()
  const { signal } = stopped
  window.addEventListener('error', ({ error, message }) => add('errors', [messageOf(error ?? message)]), { signal })
  window.addEventListener('unhandledrejection', ({ reason }) => add('errors', [messageOf(reason)]), { signal })
  const write = console.error
  console.error = (...values: unknown[]) => {
    write(...values)
    // Screens may log while they render, when no other screen may change.
    queueMicrotask(() => add('errors', [values.map(messageOf).join(' ')]))
  }
  const observer = new PerformanceObserver((list) => {
    const fetched = (list.getEntries() as PerformanceResourceTiming[]).filter(
      (entry) => entry.initiatorType === 'fetch',
    )
    // Without the query, which may carry what people wrote.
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
