/*
 * Keeps the background jobs going with a timer. Each pass runs them in turn and sets the timer by
 * the shortest wait they report, and certain news from the store brings the next pass forward.
 */
import { runAutopilots } from './autopilots/start.ts'
import { ringChatWakeups } from './chat/chat-wakeups.ts'
import { deliverSuggestions } from './chat/suggestions.ts'
import type { Store } from './engine/store.ts'
import { missSilentDaemons } from './families/daemons.ts'
import { playDue } from './runs/practice.ts'
import { listenForWakeups, ringWakeups } from './wakeups/wakeups.ts'

/** The background jobs. Each does everything that is due, and returns the milliseconds until it has to run again. */
const works: ((store: Store) => number | undefined)[] = [
  ringWakeups,
  ringChatWakeups,
  deliverSuggestions,
  runAutopilots,
  missSilentDaemons,
  playDue,
]

/**
 * A job that throws ends the pass, so the jobs after it have to wait for the next one.
 */
export function doDue(store: Store): number | undefined {
  const waits = works.map((work) => work(store)).filter((wait) => wait !== undefined)
  return waits.length > 0 ? Math.min(...waits) : undefined
}

/** Runs the background jobs until the returned function is called. */
export function startClockwork(store: Store, onDefect: (error: unknown, what: string) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function work() {
    clearTimeout(timer)
    try {
      const wait = doDue(store)
      // With waits of 200 and 90,000 the next pass comes after 200 ms; with 90,000 alone it comes
      // after 60,000. If no job reports a wait, only news starts another pass.
      if (wait !== undefined) timer = setTimeout(work, Math.min(wait, 60_000))
    } catch (error) {
      onDefect(error, 'What was due')
      // Without this timer, a failed pass would leave the jobs idle until the next matching news.
      timer = setTimeout(work, 5000)
    }
  }
  const stopWakeups = listenForWakeups(store)
  const stopListening = store.onAnnounced((news) => {
    if (
      news.some(({ type }) => /^(task:(queued|cancelled)|app_request:|agent:|daemon:|.*wakeup|autopilot:)/.test(type))
    ) {
      clearTimeout(timer)
      timer = setTimeout(work)
    }
  })
  work()
  return () => {
    stopWakeups()
    stopListening()
    clearTimeout(timer)
  }
}
