/*
 * Runs the client library's import of a machine's skill against a real server with the 'demo'
 * variant. The setup points the library's shared API client and current workspace at that server,
 * and the teardown clears the workspace again. The calls in the test build on each other, because
 * the first conflict supplies the id that the later overwrites use.
 */
import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { resolveRuntimeLocalSkillImport } from '@quorvel/core/runtimes/local-skills.ts'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'

let server: WorkspaceServer
let runtimeId: string
beforeAll(async () => {
  server = await startServer({ variant: 'demo' })
  const api = new ApiClient(server.url, { getToken: () => server.token })
  setApiInstance(api)
  const [workspace] = await api.listWorkspaces()
  setCurrentWorkspace(workspace!.slug, workspace!.id)
  runtimeId = (await api.listRuntimes({ workspace_id: workspace!.id }))[0]!.id
})
afterAll(async () => {
  setCurrentWorkspace(null, null)
  await server.stop()
})

const importSkill = (name: string, more: object = {}) =>
  resolveRuntimeLocalSkillImport(runtimeId, { skill_key: 'slow-phones', name, supports_conflict: true, ...more })

it('imports a machine’s skill, names a conflict, and overwrites only the skill that was meant', async () => {
  expect(await importSkill('brand-new')).toMatchObject({ status: 'created', skill: { name: 'brand-new' } })
  const clash = await importSkill('slow-phones')
  // Narrows the result, so that the conflict's details can be read below.
  if (clash.status !== 'conflict') throw new Error('The name is taken')
  const target_skill_id = clash.conflict.existing_skill_id
  // The id belongs to slow-phones but the name is release-notes, so permission to overwrite one
  // skill must not reach another.
  expect(await importSkill('release-notes', { action: 'overwrite', target_skill_id })).toMatchObject({
    status: 'conflict',
  })
  expect(await importSkill('slow-phones', { action: 'overwrite', target_skill_id })).toMatchObject({
    status: 'updated',
    skill: { id: target_skill_id },
  })
})
