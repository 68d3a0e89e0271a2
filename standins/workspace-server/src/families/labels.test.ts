import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'

let server: WorkspaceServer
beforeAll(async () => {
  server = await startServer()
})
afterAll(() => server.stop())

async function ask<T>(line: string, body?: object): Promise<T> {
  const [method = '', path = ''] = line.split(' ')
  const response = await fetch(server.url + path, {
    method,
    headers: { Authorization: `Bearer ${server.token}`, 'X-Workspace-Slug': 'larkfield' },
    ...(body && { body: JSON.stringify(body) }),
  })
  return (response.status === 204 ? undefined : await response.json()) as T
}

it('finds no issue by a label that was deleted', async () => {
  const { id } = await ask<{ id: string }>('POST /api/labels', { name: 'Print', color: '#3b82f6' })
  await ask('POST /api/issues', { title: 'Flyer', label_ids: [id] })
  const found = () => ask<{ total: number }>(`GET /api/issues?label_ids=${id}`)
  expect(await found()).toMatchObject({ total: 1 })
  await ask(`DELETE /api/labels/${id}`)
  expect(await found()).toMatchObject({ total: 0 })
})
