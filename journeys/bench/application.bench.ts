import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { it } from 'vitest'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { type Application, startApplication } from '../support/application.ts'
import { places } from '../../scripts/places.mjs'
import { startServer } from '../support/server.ts'
import { figure, median } from './figure.ts'
import { measureTabSwitch } from './tab-switch.ts'

declare const desktopAPI: DesktopAPI

/** What a process and all that it started hold, in MB. Pages that several share are counted once. */
function memoryOf(root: number): number {
  const lines = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' }).trim().split('\n')
  const family = new Set([root])
  for (const [pid, parent] of lines.map((line) => line.trim().split(/\s+/).map(Number)))
    if (family.has(parent!)) family.add(pid!)
  const shares = [...family].map((pid) => {
    try {
      return Number(
        /^Pss:\s+(\d+)/m.exec(execFileSync('cat', [`/proc/${pid}/smaps_rollup`], { encoding: 'utf8' }))?.[1],
      )
    } catch {
      return 0 // it has ended meanwhile
    }
  })
  return shares.reduce((sum, kilobytes) => sum + kilobytes, 0) / 1024
}

async function startOf(start: () => Promise<Application>, sign: string): Promise<number> {
  const before = performance.now()
  const application = await start()
  await (await application.window()).locator(sign).first().waitFor()
  const taken = performance.now() - before
  await application.quit()
  return taken
}

it('starts', async () => {
  const server = await startServer()
  const empty: number[] = []
  const full: number[] = []
  // In turns, so that both meet the same state of the machine.
  for (let run = 0; run < 5; run += 1) {
    const main = join(places.root, 'standins/desktop-shell/fixture/main/empty.js')
    empty.push(await startOf(() => startApplication({ main }), 'h1'))
    full.push(
      await startOf(() => startApplication({ server }), '[data-tab-scroll-root] li, [data-tab-scroll-root] [role=row]'),
    )
  }
  figure('Start, beside an empty window', median(full) / median(empty), 'times', 1.5)
  figure('Start', median(full), 'ms')
})

it('holds its windows in memory', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await page.getByRole('button', { name: 'Account' }).waitFor()
  figure('Memory with one window', memoryOf(application.pid), 'MB')
  const issue = { path: '/larkfield/issues/LRK-482', title: 'An issue' }
  await application.nextWindow(() => page.evaluate(() => desktopAPI.openWorkspaceWindow('rowing-club')))
  await application.nextWindow(() => page.evaluate((wanted) => desktopAPI.openIssueWindow(wanted), issue))
  for (const window of await application.windows()) await window.waitForLoadState('networkidle')
  figure('Memory with three windows', memoryOf(application.pid), 'MB')
})

it('goes from tab to tab', async () => {
  const application = await startApplication({ server: await startServer() })
  const paths = ['projects', 'agents', 'squads', 'docs'].map((page) => `/larkfield/${page}`)
  const { known, first } = await measureTabSwitch(await application.window(), paths)
  figure('Switch to a tab', median(known), 'ms', 50)
  figure('Switch to a tab for the first time', median(first), 'ms')
})
