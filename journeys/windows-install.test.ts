import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { AppUpdater } from 'electron-updater'
import { expect, it, vi } from 'vitest'
import { buildProgram } from '@quorvel/command-line-tool/build.mjs'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { DaemonManager } from '../apps/desktop/src/main/daemon/daemon-manager.ts'
import { fetchProfileHealth, filesOf } from '../apps/desktop/src/main/daemon/health.ts'
import { startDaemon, stopDaemon } from '../apps/desktop/src/main/daemon/lifecycle.ts'
import { StatusPoll } from '../apps/desktop/src/main/daemon/status-poll.ts'
import { createUpdateHold } from '../apps/desktop/src/main/daemon/update-install.ts'
import { runProgram } from '../apps/desktop/src/main/run-program.ts'
import { createGatedInstall } from '../apps/desktop/src/main/updater/gated-install.ts'
import { callServer } from './support/call-server.ts'
import { until } from './support/until.ts'

vi.mock('electron', () => ({ app: { on() {}, quit() {} } }))

it('interrupts a run for an update on Windows only when the person says so', async () => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {})
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-install-'))
  vi.stubEnv('QUORVEL_HOME', folder)
  const server = await startServer({ practice: true })
  const tool = join(folder, 'quorvel')
  // In the form that it has on Windows.
  await buildProgram(tool, { version: '1.2.0', commit: '', buildCommit: '', date: '' })
  const manager = new DaemonManager({
    platform: process.platform,
    now: Date.now,
    quorvelFolder: folder,
    userData: folder,
    request: fetch,
    run: runProgram,
    tool: {
      resolveCliBinary: async () => tool,
      getCliBinaryVersion: async () => '1.2.0',
      cachedCliBinary: tool,
      forget() {},
    },
    spawnEnvironment: async () => process.env,
    currentLanguage: () => 'en',
    sendStatus() {},
  })
  manager.currentState = 'stopped'
  manager.targetApiBaseUrl = server.url
  const profile = manager.ensureActiveProfile()!
  const health = () => fetchProfileHealth(manager, profile)

  filesOf(manager, profile).writeConfig({ token: server.token, server_url: server.url })
  expect(await startDaemon(manager)).toEqual({ success: true })
  const running = await until('the daemon', async () => {
    const answer = await health()
    return answer?.status === 'running' && answer
  })
  const [workspace] = running.workspaces as { id: string }[]
  const place = `workspace_id=${workspace?.id}`
  const runtimes = await callServer<{ id: string; daemon_id: string }[]>(server, `GET /api/runtimes?${place}`)
  const runtime = runtimes.find(({ daemon_id }) => daemon_id === running.daemon_id)
  const agent = await callServer<{ id: string }>(server, `POST /api/agents?${place}`, {
    name: 'Local',
    runtime_id: runtime?.id,
  })
  for (const title of ['One practice:long', 'Two practice:long'])
    await callServer(server, `POST /api/issues?${place}`, { title, assignee_type: 'agent', assignee_id: agent.id })
  await until('the run', async () => (await health())?.active_task_count === 1)

  const hold = createUpdateHold(manager, new StatusPoll(manager))
  const confirmInstallWhileBusy = vi.fn(async () => false)
  const service = { autoInstallOnAppQuit: true, quitAndInstall: vi.fn(() => {}) }
  const { installWithDaemonGate } = createGatedInstall(
    {
      prepare: (options) => hold.prepareDaemonForUpdateInstall(options),
      resumeAfterAbortedInstall: () => hold.resumeDaemonAfterAbortedUpdateInstall(),
      confirmInstallWhileBusy,
    },
    async () => service as unknown as AppUpdater,
  )
  await installWithDaemonGate(true)
  expect(confirmInstallWhileBusy).toHaveBeenCalledWith(1)
  expect([(await health())?.pid, service.quitAndInstall.mock.calls.length]).toEqual([running.pid, 0])

  confirmInstallWhileBusy.mockResolvedValue(true)
  await installWithDaemonGate(true)
  expect([await health(), service.quitAndInstall.mock.calls.length]).toEqual([undefined, 1])

  await stopDaemon(manager)
  await server.stop()
  rmSync(folder, { recursive: true, force: true })
})
