import { decode, encode, type Special } from '../src/codec.ts'

/**
 * Calls between the preload script and the page. Both share the document, but no JavaScript objects, as in
 * Electron's context isolation. Values are sent as text in DOM events with a secret name. Functions and promises
 * are sent as ids and replaced by stubs.
 */
type Call =
  | { kind: 'expose'; name: string; value: unknown }
  | { kind: 'call'; id: number; values: unknown[] }
  | { kind: 'settle'; id: number; value?: unknown; error?: unknown }
type Outcome = { value: unknown } | { error: unknown }
// Saved now, because the page may replace these functions later.
const addEventListener = window.addEventListener.bind(window)
const dispatchEvent = window.dispatchEvent.bind(window)
const Event = CustomEvent
const detailOf = (event: globalThis.Event) => (event as CustomEvent<string>).detail

type AnyFunction = Function

export function openCrossing(secret: string, side: 'preload' | 'page', expose: (name: string, value: unknown) => void) {
  const other = side === 'page' ? 'preload' : 'page'
  const functions = new Map<number, AnyFunction>()
  const numbers = new WeakMap<object, number>()
  const stubs = new Map<number, AnyFunction>()
  const pending = new Map<number, PromiseWithResolvers<unknown>>()
  let last = 0
  let outcome = ''

  const special: Special = (value) => {
    if (typeof value === 'function') {
      const known = numbers.get(value)
      const id = known ?? ++last
      numbers.set(value, id)
      functions.set(id, value)
      return { $: 'function', v: id }
    }
    if (value instanceof Promise) {
      const id = ++last
      value.then(
        (result: unknown) => cross({ kind: 'settle', id, value: result }),
        (error: unknown) => cross({ kind: 'settle', id, error }),
      )
      return { $: 'promise', v: id }
    }
    return undefined
  }
  const unpack = (kind: string, held: unknown): unknown => {
    const id = held as number
    if (kind === 'promise') {
      const promise = Promise.withResolvers<unknown>()
      pending.set(id, promise)
      return promise.promise
    }
    // Reuse the stub of a function, so that a listener can be removed again.
    const stub = stubs.get(id) ?? ((...values: unknown[]) => cross({ kind: 'call', id, values }))
    stubs.set(id, stub)
    return stub
  }

  function cross(call: Call): unknown {
    outcome = ''
    dispatchEvent(new Event(`${secret}-${other}`, { detail: encode(call, special) }))
    const result = outcome ? (decode(outcome, unpack) as Outcome) : { value: undefined }
    if ('error' in result) throw result.error
    return result.value
  }
  function receive(call: Call): unknown {
    if (call.kind === 'expose') return expose(call.name, call.value)
    if (call.kind === 'call') return functions.get(call.id)?.(...call.values)
    const promise = pending.get(call.id)
    pending.delete(call.id)
    if ('error' in call) promise?.reject(call.error)
    else promise?.resolve(call.value)
    return undefined
  }

  addEventListener(`${secret}-${side}`, (event) => {
    let result: string
    try {
      result = encode({ value: receive(decode(detailOf(event), unpack) as Call) }, special)
    } catch (error) {
      result = encode({ error })
    }
    dispatchEvent(new Event(`${secret}-${other}-outcome`, { detail: result }))
  })
  addEventListener(`${secret}-${side}-outcome`, (event) => {
    outcome = detailOf(event)
  })
  return { expose: (name: string, value: unknown) => void cross({ kind: 'expose', name, value }) }
}
