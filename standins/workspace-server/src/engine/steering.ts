/** Lets tests delay responses and events, fail requests, or simulate an older server. */
export interface Steering {
  /** Fails the next requests that match, such as "PATCH /api/issues/". */
  fail: (start: string, failure: { status: number; code?: string; message?: string; times?: number }) => void
  /** Processes matching requests, but delays their responses until the returned function is called. */
  holdAnswers: (start: string) => () => void
  /** Delays all events until the returned function is called. */
  holdFrames: () => () => void
  /** Removes the field `revision` from all responses and events, as older servers don't send it. */
  withoutRevisions: (on: boolean) => void

  before: (method: string, path: string) => Promise<{ status: number; body: object } | undefined>
  after: (method: string, path: string) => Promise<void>
  shape: (value: unknown) => unknown
  frames: (send: () => void) => void
}

interface Failure {
  start: string
  status: number
  body: object
  times: number
}

export function createSteering(): Steering {
  const failures: Failure[] = []
  const held = new Map<symbol, { start: string; released: Promise<void> }>()
  let heldFrames: (() => void)[] | undefined
  let omitsRevisions = false

  return {
    fail(start, { status, code, message = 'The server was told to fail this.', times = 1 }) {
      failures.push({ start, status, body: { error: message, ...(code && { code }) }, times })
    },
    holdAnswers(start) {
      const id = Symbol(start)
      let release = () => {}
      held.set(id, { start, released: new Promise((resolve) => (release = resolve)) })
      return () => {
        held.delete(id)
        release()
      }
    },
    holdFrames() {
      heldFrames = []
      return () => {
        const waiting = heldFrames ?? []
        heldFrames = undefined
        for (const send of waiting) send()
      }
    },
    withoutRevisions(on) {
      omitsRevisions = on
    },
    async before(method, path) {
      const failure = failures.find(({ start }) => `${method} ${path}`.startsWith(start))
      if (!failure) return undefined
      failure.times -= 1
      if (failure.times <= 0) failures.splice(failures.indexOf(failure), 1)
      return failure
    },
    async after(method, path) {
      await Promise.all(
        [...held.values()].filter(({ start }) => `${method} ${path}`.startsWith(start)).map(({ released }) => released),
      )
    },
    shape: (value) =>
      omitsRevisions
        ? JSON.parse(JSON.stringify(value, (key, inner: unknown) => (/(^|_)revision$/.test(key) ? undefined : inner)))
        : value,
    frames(send) {
      if (heldFrames) heldFrames.push(send)
      else send()
    },
  }
}
