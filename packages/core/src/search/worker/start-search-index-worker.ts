import type { PageMessage, WorkerMessage } from './index-protocol.ts'

/** The page's connection to the worker. */
export interface WorkerChannel {
  post: (message: PageMessage) => void
  /** Only one handler can be set for each. */
  onMessage: (handler: (message: WorkerMessage) => void) => void
  onError: (handler: () => void) => void
}

/** Starts the shared worker, or a separate one for this page if shared workers aren't supported. */
export function startSearchIndexWorker(): WorkerChannel | null {
  if (typeof window === 'undefined') return null
  if (typeof SharedWorker === 'function')
    try {
      const worker = new SharedWorker(new URL('./search-index.worker.ts', import.meta.url), {
        type: 'module',
        name: 'quorvel-search-index',
      })
      const channel = channelOf(worker.port, worker)
      worker.port.start()
      return channel
    } catch {
      // Some browsers have the constructor but throw for this page.
    }
  if (typeof Worker !== 'function') return null
  try {
    const worker = new Worker(new URL('./search-index.worker.ts', import.meta.url), {
      type: 'module',
      name: 'quorvel-search-index',
    })
    return channelOf(worker, worker)
  } catch {
    return null
  }
}

const channelOf = (port: MessagePort | Worker, worker: SharedWorker | Worker): WorkerChannel => ({
  post: (message) => port.postMessage(message),
  onMessage(handler) {
    port.addEventListener('message', (event) => handler((event as MessageEvent<WorkerMessage>).data))
  },
  onError(handler) {
    worker.addEventListener('error', handler)
  },
})
