import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
// oxlint-disable-next-line house/layers -- the far end of this test, no part of core
import { startServer, type WorkspaceServer } from '../../../../standins/workspace-server/src/server.ts'
import { ApiClient } from '../api/client.ts'
import { issueKeys } from '../issues/keys.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { Issue } from '../types/issue.ts'
import { attachRealtimeSync } from './sync.ts'
import { WSClient } from './ws-client.ts'

vi.mock(import('../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

let folder: string
let server: WorkspaceServer
let close: () => void
const start = async (port = 0) => startServer({ data: join(folder, 'data.db'), port })

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'realtime-'))
  server = await start()
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string) {
        super(address)
        this.on('error', () => {})
      }
    },
  )
})
afterEach(async () => {
  close()
  await server.stop()
  rmSync(folder, { recursive: true })
  vi.unstubAllGlobals()
})

it('an issue that somebody else changes shows in this page, also when the server was away meanwhile', async () => {
  const api = new ApiClient(server.url)
  api.setToken(server.token)
  const [workspace] = await api.listWorkspaces()
  if (!workspace) throw new Error('the demonstration has no workspace')
  setCurrentWorkspace(workspace.slug, workspace.id)
  const { issues } = await api.listIssues({ limit: 1 })
  const id = issues[0]?.id ?? ''

  const cache = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity, retry: false } } })
  const key = issueKeys.detail(workspace.id, id)
  const shown = new QueryObserver<Issue>(cache, { queryKey: key, queryFn: () => api.getIssue(id) })
  const client = new WSClient(server.wsUrl)
  client.setAuth(server.token, workspace.slug)
  const stops = [shown.subscribe(() => {}), attachRealtimeSync(client, { cache })]
  close = () => {
    for (const stop of stops) stop()
    client.disconnect()
    cache.clear()
  }
  const shows = (title: string) => vi.waitFor(() => expect(cache.getQueryData<Issue>(key)?.title).toBe(title))
  client.connect()
  await vi.waitFor(() => expect(client.getStatus()).toBe('connected'))

  await api.updateIssue(id, { title: 'Changed elsewhere' })
  await shows('Changed elsewhere')

  const port = Number(new URL(server.url).port)
  await server.stop()
  await vi.waitFor(() => expect(client.getStatus()).toBe('reconnecting'))
  server = await start(port)
  await api.updateIssue(id, { title: 'Changed in the gap' })
  await shows('Changed in the gap')
})
