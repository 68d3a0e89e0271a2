import { AsyncLocalStorage } from 'node:async_hooks'

/** Returned by `runBackground` if it did not run the operation. */
export const OPERATION_BUSY = Symbol('operation busy')

const ignore = () => {}

/**
 * Runs one lifecycle operation at a time. Operations requested by the user are queued. Background operations are
 * dropped while another one runs or waits, because the next status poll requests them again.
 */
export class DaemonOperationGate {
  #busy = false
  #foregroundQueued = 0
  /** Settles when the last queued operation has succeeded or failed. */
  #completion: Promise<unknown> = Promise.resolve()
  #activeOperation: symbol | undefined
  readonly #operationContext = new AsyncLocalStorage<symbol>()

  get inProgress(): boolean {
    return this.#busy || this.#foregroundQueued > 0
  }

  async runForeground<Result>(operation: () => Promise<Result>): Promise<Result> {
    const own = this.#operationContext.getStore()
    if (own !== undefined && own === this.#activeOperation)
      throw new Error('DaemonOperationGate.runForeground cannot be called from inside a gated operation')
    this.#foregroundQueued += 1
    const result = this.#completion.then(() => {
      this.#foregroundQueued -= 1
      return this.#execute(operation)
    })
    this.#completion = result.then(ignore, ignore)
    return result
  }

  async runBackground<Result>(operation: () => Promise<Result>): Promise<Result | typeof OPERATION_BUSY> {
    if (this.inProgress) return OPERATION_BUSY
    const result = this.#execute(operation)
    this.#completion = result.then(ignore, ignore)
    return result
  }

  async #execute<Result>(operation: () => Promise<Result>): Promise<Result> {
    const token = Symbol('operation')
    this.#busy = true
    this.#activeOperation = token
    try {
      return await this.#operationContext.run(token, operation)
    } finally {
      this.#busy = false
      if (this.#activeOperation === token) this.#activeOperation = undefined
    }
  }
}
