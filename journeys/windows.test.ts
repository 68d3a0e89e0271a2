import { execFileSync } from 'node:child_process'
import { readFileSync, rmSync, truncateSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { type Application, startApplication } from './support/application.ts'
import { accountButton, openWorkspaceWindow } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

// The preload bridge and the recorded messages. Both exist only in the page, where the callbacks of evaluate() run.
declare const desktopAPI: DesktopAPI
declare const heard: unknown[]

/** Records the messages that the page receives from now on. */
const listen = (page: Page, kind: 'onIssueOpen' | 'onOpenWorkspacePath') =>
  page.evaluate((name) => {
    Object.assign(globalThis, { heard: [] })
    desktopAPI[name]((value: unknown) => heard.push(value))
  }, kind)
const heardBy = (page: Page, count = 1) =>
  until(`message ${count} to the page`, () => page.evaluate((wanted) => heard.length >= wanted && heard, count))

/**
 * Starts the application signed in. Windows of a signed-out user close each other, so journeys with several
 * windows need a session.
 */
async function startSignedIn() {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await accountButton(page).waitFor()
  return { application, page }
}
const boundsOf = async (application: Application) =>
  (await application.shell.windows()).map(({ normalBounds }) => normalBounds)

it('opens one window, to which a second start hands its link', async () => {
  const first = 'quorvel://open/issue?url=first'
  const second = 'quorvel://open/chat?url=second'
  const application = await startApplication({ arguments: [first] })
  const page = await application.window()
  await listen(page, 'onIssueOpen')
  expect(await heardBy(page)).toEqual([first])

  await application.shell.leaveApplication()
  expect(await application.startSecond([second])).toBe(0)
  expect(await heardBy(page, 2)).toEqual([first, second])
  await until('the window to come to the front', async () => (await application.state(page)).isFocused)
  expect(await application.shell.windows()).toHaveLength(1)

  // Without a link, a second start must bring the window to the front.
  await application.shell.reshapeWindow((await application.state(page)).id, 'minimize')
  await until('the window to be put away', async () => (await application.state(page)).isMinimized)
  expect(await application.startSecond()).toBe(0)
  await until('the window to come back', async () => {
    const { isMinimized, isFocused } = await application.state(page)
    return isFocused && !isMinimized
  })
  expect(await application.shell.windows()).toHaveLength(1)
})

it('brings back the windows that were open at the end, where they were', async () => {
  const { application, page } = await startSignedIn()
  const other = await openWorkspaceWindow(application, page, 'rowing-club')
  await application.move(page, { x: 10, y: 20, width: 950, height: 650 })
  await application.move(other, { x: 300, y: 120, width: 1100, height: 700 })
  const places = [
    { x: 10, y: 20, width: 950, height: 650 },
    { x: 300, y: 120, width: 1100, height: 700 },
  ]
  expect(await boundsOf(application)).toEqual(places)
  await application.quit()

  const both = await application.startAgain()
  await both.window(1)
  expect(await boundsOf(both)).toEqual(places)
  await both.close(await both.window())
  await until('the window to close', async () => (await both.shell.windows()).length === 1)
  await both.quit()

  const again = await both.startAgain()
  await again.window()
  expect(await boundsOf(again)).toEqual(places.slice(1))
  await again.quit()

  const file = join(again.userData, 'window-state.json')
  truncateSync(file, Math.floor(readFileSync(file).length / 2))
  const afresh = await again.startAgain()
  await afresh.window()
  expect(await boundsOf(afresh)).toMatchObject([{ width: 1280, height: 800 }])
  expect(afresh.log).not.toMatch(/^(?!\[renderer).*error/im)
})

it('loses nothing that was saved when it is killed while it writes', async () => {
  const application = await startApplication()
  const page = await application.window()
  const file = join(application.userData, 'window-state.json')
  await application.move(page, { x: 40, y: 50, width: 1000, height: 700 })
  const saved = await until('the place to be saved', () => {
    const text = readIfThere(file)
    return text?.includes('"width":1000') && text
  })

  // Writing to a named pipe blocks until somebody reads it, so this freezes the process in the middle of its next write.
  execFileSync('mkfifo', [`${file}.tmp`])
  await application.move(page, { x: 90, y: 90, width: 1200, height: 800 })
  await until('the write to begin', async () => {
    const later = new Promise<string>((resolve) => setTimeout(resolve, 500, 'held'))
    return (await Promise.race([application.shell.windows(), later])) === 'held'
  })
  await application.kill()
  expect(readFileSync(file, 'utf8')).toBe(saved)

  rmSync(`${file}.tmp`)
  const again = await application.startAgain()
  await again.window()
  expect(await boundsOf(again)).toEqual([{ x: 40, y: 50, width: 1000, height: 700 }])
})

it('shows each workspace in one window, and an issue in a window of its own', async () => {
  const { application, page } = await startSignedIn()
  const club = await openWorkspaceWindow(application, page, 'rowing-club')
  await accountButton(club).waitFor()
  await page.reload()
  await accountButton(page).waitFor()
  expect(await club.evaluate(() => desktopAPI.getOtherWindowWorkspaces())).toEqual(['larkfield'])

  await listen(club, 'onOpenWorkspacePath')
  await application.focus(page)

  const handOff = (...request: Parameters<DesktopAPI['focusWorkspaceWindow']>) =>
    page.evaluate((values) => desktopAPI.focusWorkspaceWindow(...values), request)
  expect(await handOff('rowing-club', '/larkfield/inbox')).toBe(false)
  expect(await handOff('ops')).toBe(false)
  expect(await handOff('rowing-club', '/rowing-club/inbox', { navigate: true })).toBe(true)
  expect(await heardBy(club)).toEqual([{ path: '/rowing-club/inbox', navigate: true }])
  await until('the focus', async () => (await application.state(club)).isFocused)

  const openIssue = (path: string) =>
    page.evaluate((wanted) => desktopAPI.openIssueWindow({ path: wanted, title: 'Tea' }), path)
  expect(await openIssue('/larkfield/projects/1')).toEqual({ ok: false, reason: 'invalid_request' })
  const issue = await application.nextWindow(() => openIssue('/larkfield/issues/LRK-482'))
  expect(await issue.evaluate(() => desktopAPI.windowContext)).toMatchObject({ kind: 'issue', issueId: 'LRK-482' })
  expect(await application.shell.windows()).toHaveLength(3)

  // The issue window has its own history and no back button.
  const shows = (identifier: string) =>
    until(`the issue ${identifier}`, async () => (await issue.title()).startsWith(identifier))
  await shows('LRK-482')
  await issue.getByRole('link', { name: 'Log every dropped edit' }).click()
  await shows('LRK-477')
  await issue.keyboard.press('Control+[')
  await shows('LRK-482')
})

function readIfThere(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return undefined
  }
}

it('closes a window whose workspace was deleted, when the only other one is shown in another window', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await accountButton(page).waitFor()
  const club = await openWorkspaceWindow(application, page, 'rowing-club')
  await accountButton(club).waitFor()
  const workspaces = await callServer<{ id: string; slug: string }[]>(server, 'GET /api/workspaces')
  expect(workspaces.map(({ slug }) => slug).toSorted()).toEqual(['larkfield', 'rowing-club'])
  await callServer(server, `DELETE /api/workspaces/${workspaces.find(({ slug }) => slug === 'larkfield')!.id}`)
  await until('the window to close', async () => (await application.shell.windows()).length === 1)
  expect(await club.evaluate(() => desktopAPI.getOtherWindowWorkspaces())).toEqual([])
  await until('the focus', async () => (await application.state(club)).isFocused)
})
