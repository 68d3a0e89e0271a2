import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { hostname } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { places } from '../scripts/places.mjs'
import { stopDaemons } from '../scripts/practice-daemons.mjs'
import { startApplication } from './support/application.ts'
import { buildPracticeTool } from './support/installed.ts'
import { goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'

/** Simulates another computer with the tool installed: a separate home folder and a shell. */
function anotherMachine(name: string, tools: string) {
  const home = join(places.data, name)
  mkdirSync(home, { recursive: true })
  onTestFinished(() => stopDaemons(join(home, '.quorvel')))
  // Daemons with the same profile would use the same port. The name of the profile contains the process id, because another
  // test run can be using this machine at the same time.
  const ownProfile = `quorvel() { command quorvel "$@" --profile ${name}-${process.pid}; }`
  return (commands: string) => {
    const { status, stdout, stderr } = spawnSync('bash', ['-e', '-c', `${ownProfile}\n${commands}`], {
      env: { ...process.env, HOME: home, PATH: [tools, process.env['PATH']].join(delimiter) },
      encoding: 'utf8',
    })
    expect(status, stdout + stderr).toBe(0)
  }
}

test('another machine is connected with the commands shown, and the window finds it by itself', async () => {
  const tools = join(places.data, 'tools')
  await buildPracticeTool(join(tools, 'quorvel'), '1.2.0')
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()

  const dialog = page.getByRole('dialog', { name: 'Connect another machine' })
  const connected = page.getByRole('dialog', { name: 'The machine is connected' })
  const openDialog = async () => {
    await goTo(page, '/larkfield/runtimes')
    await page.getByRole('button', { name: 'Add runtime' }).click()
    await page.getByRole('menuitem', { name: 'Another machine' }).click()
    await dialog.getByText('Waiting for the machine…').waitFor()
  }
  await openDialog()
  await dialog.getByText('Nothing happens?').click()
  const shown = await dialog.locator('code', { hasText: 'quorvel login' }).innerText()
  const commands = shown.replace('<YOUR_TOKEN>', server.token)

  const buildServer = anotherMachine('build-server', tools)
  buildServer(commands)
  await connected.getByRole('button', { name: 'Open machine' }).click()
  await page.getByRole('heading', { name: hostname() }).waitFor()
  await page.getByRole('tab', { name: hostname(), exact: true }).waitFor()

  await openDialog()
  buildServer('quorvel daemon stop && quorvel daemon start')
  await expect(connected.waitFor({ timeout: 2000 })).rejects.toThrow('Timeout')
  anotherMachine('night-server', tools)(commands)
  await connected.waitFor()
})
