import { inThisWorkspace } from '@quorvel/core/platform/workspace-identity.ts'

export type AutoSaveStatus = 'idle' | 'saving' | 'saved' | 'error'

export interface AutoSaveInputs<Value> {
  /** The current value of the form. */
  value: Value
  /** The value that is stored on the server. */
  savedValue: Value
  /** Sends the value. Must reject if it couldn't be saved. */
  onSave: (next: Value) => Promise<unknown>
  /** Called after a save, unless the value has changed since. */
  onSuccess?: (saved: Value) => void
  onError?: (error: unknown) => void
  /** False while the form is invalid. Nothing is saved then. */
  enabled: boolean
  /** How long the value must stay unchanged before it is saved, in milliseconds. */
  delay: number
  isEqual: (a: Value, b: Value) => boolean
}

/**
 * Saves a changing value with at most one request at a time, so that a slow response can't overwrite a newer edit. Changes made
 * during a request are collapsed into one that follows it.
 */
export function createAutoSaver<Value>(initial: AutoSaveInputs<Value>) {
  let inputs = initial
  let status: AutoSaveStatus = 'idle'
  /** The last value that the server is known to have. */
  let persisted = initial.savedValue
  let isInFlight = false
  /** The value to save after the current request. Wrapped in an object, because the value itself can be undefined. */
  let queued: { value: Value } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let isMounted = false
  const listeners = new Set<() => void>()

  const setStatus = (next: AutoSaveStatus) => {
    if (!isMounted || next === status) return
    status = next
    for (const listener of listeners) listener()
  }
  /** Ends the status of a change that the user has undone before it was saved. */
  const settle = () => {
    if (status !== 'saved') setStatus('idle')
  }

  async function save(next: Value): Promise<void> {
    if (!inputs.enabled) return
    if (isInFlight) {
      queued = { value: next }
      return
    }
    if (inputs.isEqual(next, persisted)) {
      settle()
      return
    }
    isInFlight = true
    setStatus('saving')
    const saveFollowing = inThisWorkspace(save)
    let failure: { error: unknown } | undefined
    try {
      await inputs.onSave(next)
      persisted = next
    } catch (error) {
      failure = { error }
    }
    isInFlight = false
    const following = queued
    queued = undefined
    if (failure) {
      setStatus('error')
      inputs.onError?.(failure.error)
    }
    if (following && !inputs.isEqual(following.value, persisted)) {
      await saveFollowing(following.value)
    } else if (!failure && isMounted && inputs.enabled && inputs.isEqual(next, inputs.value)) {
      setStatus('saved')
      inputs.onSuccess?.(next)
    }
  }

  function schedule() {
    clearTimeout(timer)
    if (!inputs.enabled) {
      queued = undefined
      setStatus('idle')
      return
    }
    if (!isInFlight && inputs.isEqual(inputs.value, persisted)) {
      settle()
      return
    }
    if (queued) queued = { value: inputs.value }
    setStatus('saving')
    timer = setTimeout(() => void save(inputs.value), inputs.delay)
  }

  const saveNow = (next: Value) => {
    clearTimeout(timer)
    void save(next)
  }

  return {
    /**
     * Call it after every render. Values are compared by `isEqual`, so an object that is only rebuilt counts as no
     * change. Returns true if the server has `savedValue`: no save is waiting or running, and the last one hasn't failed.
     */
    update(next: AutoSaveInputs<Value>): boolean {
      const last = inputs
      inputs = next
      if (!next.isEqual(next.savedValue, last.savedValue)) persisted = next.savedValue
      const hasChanged =
        !next.isEqual(next.value, last.value) || next.enabled !== last.enabled || next.delay !== last.delay
      if (hasChanged) schedule()
      return !isInFlight && (status === 'idle' || status === 'saved')
    },
    /** Starts reacting to changes. Returns a function that stops it; requests that are running or queued by then still finish. */
    start() {
      isMounted = true
      schedule()
      return () => {
        isMounted = false
        clearTimeout(timer)
      }
    },
    /** Saves a value immediately, without waiting for the delay or the next render. */
    saveNow,
    /** Saves the latest value without waiting for the delay. */
    flush: () => saveNow(inputs.value),
    getStatus: () => status,
    subscribe: (listener: () => void) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
