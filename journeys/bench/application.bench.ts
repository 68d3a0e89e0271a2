import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { type Application, freshHome, startApplication } from '../support/application.ts'
import { places } from '../../scripts/places.mjs'
import { cardOf, showAs, timeToOther } from '../support/issue-cards.ts'
import { goTo, openIssueWindow, openWorkspaceWindow } from '../support/navigation.ts'
import { startServer } from '../support/server.ts'
import { until } from '../support/until.ts'
import { figure, median } from './figure.ts'
import { measureTabSwitch, timeSwitch } from './tab-switch.ts'

declare const desktopAPI: DesktopAPI

const otherPages = ['docs', 'squads', 'runtimes', 'skills', 'apps', 'usage', 'views', 'autopilots', 'chat']
const kindsOfPage = [...otherPages, 'inbox', 'settings', 'projects', 'my-issues', 'agents']

/** Returns the ids of a process and its descendants. */
function familyOf(root: number): number[] {
  const lines = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' }).trim().split('\n')
  const family = new Set([root])
  for (const [pid, parent] of lines.map((line) => line.trim().split(/\s+/).map(Number)))
    if (family.has(parent!)) family.add(pid!)
  return [...family]
}

/** Returns an empty text if the process has ended. */
function readProcessFile(pid: number, name: string): string {
  try {
    return readFileSync(`/proc/${pid}/${name}`, 'utf8')
  } catch {
    return ''
  }
}

/** Returns the memory of a process and its descendants in MB. Pages that several processes share are counted once. */
function memoryOf(root: number): number {
  const shares = familyOf(root).map((pid) =>
    Number(/^Pss:\s+(\d+)/m.exec(readProcessFile(pid, 'smaps_rollup'))?.[1] ?? 0),
  )
  return shares.reduce((sum, kilobytes) => sum + kilobytes, 0) / 1024
}

interface Start {
  /** Milliseconds until the window's first paint. */
  picture: number
  /** Milliseconds until the element that marks the complete page is visible. */
  complete: number
  hasTalked: boolean
}

async function startOf(start: () => Promise<Application>, sign: string): Promise<Start> {
  const before = Date.now()
  const application = await start()
  const page = await application.window()
  // `waitForFunction` checks in every frame. A locator would soon check only every 500 ms.
  await page.waitForFunction((wanted) => document.querySelector(wanted)?.checkVisibility(), sign)
  const complete = Date.now() - before
  // Uses the page's own clock, because a call from the test waits until the page is idle.
  const painted = await page.waitForFunction(() => {
    const [first] = performance.getEntriesByType('paint')
    return first && performance.timeOrigin + first.startTime
  })
  const picture = (await painted.jsonValue())! - before
  // The preload script's blocking request proves that the main process has responded before the first paint.
  const hasTalked = await page.evaluate(
    () => 'desktopAPI' in globalThis && desktopAPI.appInfo.version !== 'unknown' && desktopAPI.runtimeConfig.ok,
  )
  await application.quit()
  return { picture, complete, hasTalked }
}

it('starts', async () => {
  const server = await startServer()
  const empty: Start[] = []
  const full: Start[] = []
  const later: Start[] = []
  // Alternates between them, so that changes in the machine's load affect them equally.
  for (let run = 0; run < 7; run += 1) {
    const main = join(places.root, 'standins/desktop-shell/fixture/main/empty.js')
    empty.push(await startOf(() => startApplication({ main }), 'h1'))
    const home = freshHome()
    const startWith = (token: string) =>
      startOf(
        () => startApplication({ server: { ...server, token }, daemon: true, home }),
        '[data-peek-target], [data-slot="collection-row"]',
      )
    full.push(await startWith(server.token))
    // Without a token in its settings, the application uses the stored session, as usual.
    later.push(await startWith(''))
  }
  expect(full.every(({ hasTalked }) => hasTalked)).toBe(true)
  const middle = (starts: Start[], moment: 'picture' | 'complete') => median(starts.map((start) => start[moment]))
  const pictures = middle(full, 'picture') / middle(empty, 'picture')
  figure('Start to a window that has talked, beside an empty one', pictures, 'times', 1.3)
  const issues = middle(full, 'complete') / middle(empty, 'complete')
  figure('Start until issues show, beside an empty window', issues, 'times', 1.5)
  figure('Start until issues show', middle(full, 'complete'), 'ms')
  const laterIssues = middle(later, 'complete') / middle(empty, 'complete')
  figure('Later start (same profile) until issues show, beside an empty window', laterIssues, 'times', 1.8)
})

it('holds its windows in memory', async () => {
  const application = await startApplication({ server: await startServer() })
  const memoryWith = async (page: Page, sign: string) => {
    await page.locator(sign).first().waitFor()
    // Windows load the code of further pages in the background.
    await wait(10_000)
    return memoryOf(application.pid)
  }
  const page = await application.window()
  figure('Memory with one window', await memoryWith(page, '[data-board-card]'), 'MB')
  const club = await openWorkspaceWindow(application, page, 'rowing-club')
  await club.locator('[data-board-card]').first().waitFor()
  const issue = await openIssueWindow(application, page, 'LRK-482')
  figure('Memory with three windows', await memoryWith(issue, '[data-thread-row]'), 'MB')
})

it('goes from tab to tab, with 20 open', async () => {
  const application = await startApplication({ server: await startServer() })
  const issues = ['LRK-471', 'LRK-466', 'LRK-458'].map((identifier) => `issues/${identifier}`)
  // The shortcuts with digits reach only the first tabs. Those are the paths opened last, because new tabs open next to the
  // active one.
  const inReach = ['inbox', 'issues/LRK-482', 'settings', 'projects', 'my-issues', 'issues/LRK-479', 'agents']
  const paths = [...otherPages, ...issues, ...inReach].map((path) => `/larkfield/${path}`)
  const page = await application.window()
  const { known, first } = await measureTabSwitch(page, paths)
  figure('Switch to a tab', median(known.flat()), 'ms', 50)
  figure('Switch to the slowest of them', Math.max(...known.map(median)), 'ms', 50)
  figure('Switch to a tab for the first time', median(first), 'ms', 50)
  figure('The slowest first switch', Math.max(...first), 'ms')

  // Measures a board and an issue separately, because people switch most often between these two.
  const [toBoard, toIssue, toComments] = [[], [], []] as [number[], number[], number[]]
  for (let turn = 0; turn < 7; turn += 1) {
    toIssue.push(await timeSwitch(page, 7, '[data-qv=issue-properties]'))
    toBoard.push(await timeSwitch(page, 1, '[data-board-card]'))
    toComments.push(await timeSwitch(page, 7, '[data-thread-row]'))
    toBoard.push(await timeSwitch(page, 1, '[data-board-card]'))
  }
  figure('Switch from an issue to the board', median(toBoard), 'ms', 50)
  figure('Switch from the board to an issue', median(toIssue), 'ms', 50)
  figure('Switch from the board to an issue, until its comments show', median(toComments), 'ms')
})

/**
 * Returns the seconds of processor time that a process and its descendants have used, or those of one of Chromium's
 * process types. `ps` tells only whole seconds, too little for an idle window with ten processes.
 */
function processorTimeOf(root: number, type?: 'renderer' | 'gpu-process'): number {
  const family = familyOf(root).filter((pid) => !type || readProcessFile(pid, 'cmdline').includes(`--type=${type}`))
  const ticks = family.map((pid) => {
    // The fields after the program's name, which can contain spaces.
    const fields = readProcessFile(pid, 'stat').split(') ').at(-1)!.split(' ')
    return Number(fields[11] ?? 0) + Number(fields[12] ?? 0)
  })
  return ticks.reduce((sum, used) => sum + used, 0) / 100
}

it('rests while nobody uses it', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await page.locator('[data-peek-target], [data-slot="collection-row"]').first().waitFor()
  // During the first minute, the window builds the search index and loads the code of other pages in advance.
  await wait(60_000)
  const requests: string[] = []
  page.on('request', (request) => requests.push(`${request.method()} ${new URL(request.url()).pathname}`))
  const timesNow = () => ({
    all: processorTimeOf(application.pid),
    page: processorTimeOf(application.pid, 'renderer'),
    graphics: processorTimeOf(application.pid, 'gpu-process'),
  })
  const used = async () => {
    const before = timesNow()
    await wait(100_000)
    const after = timesNow()
    return { all: after.all - before.all, page: after.page - before.page, graphics: after.graphics - before.graphics }
  }
  // The demonstration data always has running agents, whose titles are animated. Without a graphics card, the processor
  // draws each frame of the animation.
  const moving = await used()
  figure('Idle window, while an agent works: share of a core', moving.all, '%')
  figure('Idle window, while an agent works: page process', moving.page, '%', 10)
  figure('Idle window, while an agent works: graphics process', moving.graphics, '%', 15)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  figure('Idle window, without motion: share of a core', (await used()).all, '%', 1)
  figure('Idle window: requests in 200 s', requests.length, '')
  for (const request of new Set(requests)) console.log(`  ${request}`)
})

it('holds its memory over 500 tab switches', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  const session = await page.context().newCDPSession(page)
  const tabs = page.locator('[data-tab-frame]:not([inert])')
  await tabs.first().waitFor()
  for (const path of [...kindsOfPage, 'issues/LRK-482', 'issues/LRK-471'])
    await goTo(page, `/larkfield/${path}`, 'background-tab')
  await until('all tabs', async () => (await tabs.count()) > kindsOfPage.length + 2)
  const count = await tabs.count()
  const switches = async (from: number, to: number) => {
    for (let turn = from; turn < to; turn += 1) {
      await tabs.nth(turn % count).click()
      await wait(100)
    }
    await wait(3000)
    await session.send('HeapProfiler.collectGarbage')
    return (await session.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024
  }
  const early = await switches(0, 50)
  const late = await switches(50, 500)
  figure('Memory of the page after 50 tab switches', early, 'MB')
  figure('Memory of the page after 500 tab switches, beside that', late / early, 'times', 1.2)
})

it('shows others what was changed', async () => {
  const server = await startServer()
  const open = async () => (await startApplication({ server })).window()
  const [mine, theirs] = await Promise.all([open(), open()])
  const title = 'Remove the polling switch'
  for (const page of [mine, theirs]) {
    await showAs(page, 'Swimlanes')
    await cardOf(page, title).waitFor()
  }
  const times: number[] = []
  for (let turn = 0; turn < 9; turn += 1)
    times.push(await timeToOther(mine, theirs, title, turn % 2 === 0 ? 'Backlog' : 'To do'))
  figure('A new status, until another window shows it', median(times), 'ms', 1000)
})
