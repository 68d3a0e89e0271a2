/*
 * Follows the background daemon of an installed application through its life: start, replacement
 * after a kill, survival of a quit, stop by hand, sign-out, a deleted token, and a quit during a
 * run. startWithDaemon prepares the installation, the server and the application, and returns a
 * profile for the same home directory. The tests watch the daemon through that profile, whose
 * health is undefined once the daemon has stopped, and compare it with what the server and the
 * window report.
 */
import { expect, test } from 'vitest'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { accountButton, goTo } from './support/navigation.ts'
import { profileOf } from './support/profile.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

async function startWithDaemon() {
  const installed = await installApplication('1.2.0')
  const server = await startServer()
  const application = await startApplication({ ...installed, server, daemon: true })
  return { server, application, profile: profileOf(installed.home) }
}

test('this computer runs agents by itself, comes back when it dies, and stops when its person signs out', async () => {
  const { server, application, profile } = await startWithDaemon()
  // The helper hands back the first truthy value, so ending the condition with the health record
  // makes that record the result, and not just true.
  const running = await until('the daemon', async () => {
    const health = await profile.health()
    return health?.['status'] === 'running' && health
  })
  const { workspaces } = running as { workspaces: { id: string }[] }
  const workspaceId = workspaces[0]?.id
  const runtimes = await callServer<{ id: string; daemon_id: string; status: string }[]>(
    server,
    `GET /api/runtimes?workspace_id=${workspaceId}`,
  )
  // The daemon_id ties the two views together: the server must list a runtime with the id that the
  // daemon reports about itself. If there is none, find gives undefined, and the match fails as
  // well.
  expect(runtimes.find(({ daemon_id }) => daemon_id === running['daemon_id'])).toMatchObject({ status: 'online' })

  // SIGKILL cannot be caught, so the daemon gets no chance to shut down in an orderly way.
  process.kill(profile.pid(), 'SIGKILL')
  const again = await until('another daemon', async () => {
    // The pid must differ, because an answer from the old process could otherwise pass for its
    // successor.
    const health = await profile.health()
    return health?.['status'] === 'running' && health['pid'] !== running['pid'] && health
  })
  expect(again['daemon_id']).toBe(running['daemon_id'])

  await application.quit()
  // The pid is still that of the replacement, so the quit has neither stopped nor restarted the
  // daemon.
  expect(await profile.health()).toMatchObject({ pid: again['pid'] })
  const next = await application.startAgain()
  const page = await next.window()
  await until('the daemon to be found', () => next.log.includes('using bundled CLI'))
  const tokens = await callServer<{ name: string }[]>(server, 'GET /api/tokens')
  // Exactly one token of this name after two starts shows that tokens do not pile up from start to
  // start.
  expect(tokens.filter(({ name }) => name === 'Dravik Desktop')).toHaveLength(1)

  await goTo(page, '/larkfield/runtimes/local%3Aplaceholder')
  await page.getByRole('button', { name: 'View logs' }).click()
  await page.getByText('Machine registered').first().waitFor()
  await page.getByRole('button', { name: 'Close', exact: true }).click()

  // Every window starts the daemon when it opens, but not one that the user has stopped.
  await page.getByRole('button', { name: 'Stop', exact: true }).click()
  await until('the daemon to stop', async () => !(await profile.health()))
  // evaluate waits for a promise that the call returns, so the health check on the next line comes
  // after the attempt.
  await page.evaluate(() => window.daemonAPI?.autoStart())
  expect(await profile.health()).toBeUndefined()
  await page.getByRole('button', { name: 'Start', exact: true }).click()
  await until('the daemon', async () => (await profile.health())?.['status'] === 'running')

  await accountButton(page).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await until('the daemon to stop', async () => !(await profile.health()))
  expect(profile.token()).toBeUndefined()
})

test('a rejected token asks the person to sign in, and nothing interrupts a run unasked', async () => {
  const { server, application, profile } = await startWithDaemon()
  const page = await application.window()
  const status = () => page.evaluate(async () => (await window.daemonAPI?.getStatus())?.state)
  const isRunning = async () => (await profile.health())?.['status'] === 'running'
  await until('the daemon', isRunning)
  await goTo(page, '/larkfield/runtimes/local%3Aplaceholder')

  const tokens = await callServer<{ id: string; name: string }[]>(server, 'GET /api/tokens')
  const own = tokens.find(({ name }) => name === 'Dravik Desktop')
  // The token is deleted on the server alone, behind the application's back. The restart then runs
  // into the rejection, and the window offers a new sign-in.
  await callServer(server, `DELETE /api/tokens/${own?.id}`)
  await page.getByRole('button', { name: 'Restart', exact: true }).click()
  await page.getByRole('button', { name: 'Sign in again' }).click()
  await page.getByRole('button', { name: 'View logs' }).waitFor()
  expect(await status()).toBe('running')

  // Read afresh after the restart. The daemon_id leads to the runtime on this machine, and the
  // agent is bound to it, so that the issues below run here.
  const health = await until('the daemon', () => profile.health())
  const [workspace] = health['workspaces'] as { id: string }[]
  const place = `workspace_id=${workspace?.id}`
  const runtimes = await callServer<{ id: string; daemon_id: string }[]>(server, `GET /api/runtimes?${place}`)
  const runtime = runtimes.find(({ daemon_id }) => daemon_id === health['daemon_id'])
  const agent = await callServer<{ id: string }>(server, `POST /api/agents?${place}`, {
    name: 'Local',
    runtime_id: runtime?.id,
  })
  // Several issues, so that a run is active until the end of the test.
  for (const title of ['One', 'Two', 'Three', 'Four']) {
    const issue = { title: `${title} practice:long`, assignee_type: 'agent', assignee_id: agent.id }
    await callServer(server, `POST /api/issues?${place}`, issue)
  }
  // The question below names this number, so the test waits until exactly one of the four issues
  // is active.
  await until('the run', async () => (await profile.health())?.['active_task_count'] === 1)

  await page.evaluate(() => window.daemonAPI?.setPrefs({ autoStop: true }))
  const { shell } = application
  // Message boxes are numbered from 0 over the whole test: 0 is the question that gets cancelled,
  // 1 its repetition, 2 the warning after the failed stop, and 3 the last question. Until a box
  // exists the result is undefined, which keeps the helper waiting.
  const question = (number: number) =>
    until('a question', async () => (await shell.records()).messageBoxes[number]?.options.message)
  // Not awaited, because the quit cannot finish before its question is answered. The catch keeps a
  // failed call from becoming an unhandled rejection.
  void shell.quit().catch(() => {})
  expect(await question(0)).toBe('1 run is active on this machine.')
  await shell.answerMessageBox('Cancel')
  expect(await isRunning()).toBe(true)

  // With this setting the daemon does not stop, so "Stop and quit" leads to a further message box
  // and not to the end of the application.
  profile.write('practice.json', '{"refuseStop":true}')
  await until('a quit that asks again', async () => {
    void shell.quit().catch(() => {})
    return (await shell.records()).messageBoxes.length === 2
  })
  await shell.answerMessageBox('Stop and quit')
  expect(await question(2)).toBe('The daemon may still be running.')
  await shell.answerMessageBox('Stay')
  await until('the window', async () => (await shell.windows())[0]?.isVisible)

  profile.write('practice.json', '{}')
  await until('a quit that asks again', async () => {
    void shell.quit().catch(() => {})
    return (await shell.records()).messageBoxes.length === 4
  })
  await shell.answerMessageBox('Stop and quit')
  // 0 is the exit code of a regular end. The daemon must be gone by then, unlike in the first
  // test, where autoStop was not set and the daemon outlived the quit.
  expect(await application.ended).toBe(0)
  expect(await profile.health()).toBeUndefined()
})
