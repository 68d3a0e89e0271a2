import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'
import { sendTo } from '../testing/send-to.ts'

let server: WorkspaceServer
beforeAll(async () => {
  server = await startServer()
})
afterAll(() => server.stop())

const ask = sendTo(() => server)

it('finds no issue by a label that was deleted', async () => {
  const { id } = await ask<{ id: string }>('POST /api/labels', { name: 'Print', color: '#3b82f6' })
  await ask('POST /api/issues', { title: 'Flyer', label_ids: [id] })
  const found = () => ask<{ total: number }>(`GET /api/issues?label_ids=${id}`)
  expect(await found()).toMatchObject({ total: 1 })
  await ask(`DELETE /api/labels/${id}`)
  expect(await found()).toMatchObject({ total: 0 })
})
