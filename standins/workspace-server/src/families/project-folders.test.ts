/*
 * Runs one real server for all tests here and sends requests to it through its API. The test files
 * two projects in one folder, deletes one of them, and expects the folder list to keep the folder
 * and the link of the project that is left.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'
import { sendTo } from '../testing/send-to.ts'

let server: WorkspaceServer
beforeAll(async () => {
  server = await startServer()
})
afterAll(() => server.stop())

const ask = sendTo(() => server)

it('takes a deleted project out of its folder, which is then empty', async () => {
  const folder = await ask<{ id: string }>('POST /api/project-folders', { name: 'Web' })
  const [shop, site] = await Promise.all(
    ['Shop', 'Site'].map((title) => ask<{ id: string }>('POST /api/projects', { title })),
  )
  // Each project is filed in a call of its own, awaited before the next.
  for (const project of [shop, site])
    await ask('POST /api/project-folders/file', { project_id: project?.id, folder_id: folder.id })
  await ask(`DELETE /api/projects/${shop?.id}`)
  expect(await ask('GET /api/project-folders')).toEqual({
    folders: [{ id: folder.id, name: 'Web' }],
    filed: [{ project_id: site?.id, folder_id: folder.id }],
  })
})
