import { deleteSearchIndexDatabases, searchIndexDatabaseName } from '../engine/index-databases.ts'
import { IdbIndexStore } from '../engine/search-index-store.ts'
import type { PageMessage } from './index-protocol.ts'
import { type PagePort, SearchIndexHost } from './search-index-host.ts'

const host = new SearchIndexHost({
  createStore: ({ userId, workspaceId }) => new IdbIndexStore(searchIndexDatabaseName(userId, workspaceId)),
  deleteDatabases: deleteSearchIndexDatabases,
  indexOptions: {
    // Without shared workers, each page has its own worker. The lock prevents them from updating the stored index at
    // the same time.
    withLock: async (name, work) => {
      if ('locks' in navigator) await navigator.locks.request(name, work)
      else await work()
    },
  },
})

interface WorkerPort extends PagePort {
  addEventListener: (type: 'message', listener: (event: MessageEvent<PageMessage>) => void) => void
  start?: () => void
}

function listen(port: WorkerPort): void {
  const handle = host.connect(port)
  port.addEventListener('message', ({ data }) => handle(data))
  port.start?.()
}

// Checked at run time, because the browser's types don't include the worker's global scope.
if ('onconnect' in globalThis)
  addEventListener('connect', (event) => {
    const [port] = (event as MessageEvent<unknown>).ports
    if (port) listen(port)
  })
else listen(globalThis)
