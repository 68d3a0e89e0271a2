import { AsyncLocalStorage } from 'node:async_hooks'

/** What `runBackground` gives back instead of running. */
export const OPERATION_BUSY = Symbol('operation busy')

const ignore = () => {}

/**
 * Lets one lifecycle operation run at a time. What a person asks for waits its turn; background work is dropped while anything
 * else runs or waits, since the next status poll asks for it again.
 */
export class DaemonOperationGate {
  #busy = false
  #foregroundQueued = 0
  /** Settles when the last admitted operation has ended, however it ended. */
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
