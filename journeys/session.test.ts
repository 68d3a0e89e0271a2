import { readdirSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, it, onTestFinished, vi } from 'vitest'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { users } from '@quorvel/workspace-server/engine/people.ts'
import { endSession, type Session, startSession, tokenOf as signed } from '@quorvel/workspace-server/engine/tokens.ts'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { type ApplicationOptions, startApplication } from './support/application.ts'
import { showAs } from './support/issue-cards.ts'
import { accountButton as account, goTo, openIssueWindow, openWorkspaceWindow } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { until } from './support/until.ts'

/** Runs the server in this process, so that the journey can sign in as any user. */
async function serve() {
  const server = await startServer({ variant: 'demo' })
  onTestFinished(() => server.stop())
  const { url: apiUrl, wsUrl, store } = server
  const sessionOf = (email: string, lifetime?: number) =>
    startSession(store, users.list(store).find((user) => user.email === email)!.id, lifetime ? { lifetime } : {})
  const tokenOf = (email: string) => sessionOf(email).token
  const link = (path: string, host = apiUrl) => `quorvel://open/issue?url=${encodeURIComponent(host + path)}`
  const address = { url: apiUrl, wsUrl }
  const start = (options: ApplicationOptions = {}) => startApplication({ server, ...options })
  return { start, sessionOf, tokenOf, link, address, server }
}

const stored = (page: Page) =>
  page.evaluate(() => {
    const tabs = JSON.parse(localStorage.getItem('quorvel_tabs') ?? 'null')?.state
    const group = tabs?.byWorkspace[tabs.activeWorkspaceSlug]
    return {
      token: localStorage.getItem('quorvel_token'),
      url: group?.tabs.find((tab: { id: string }) => tab.id === group.activeTabId)?.url as string | undefined,
      workspaces: Object.keys(tabs?.byWorkspace ?? {}),
    }
  })
/** Returns the title of each tab, which one is active, and its page's scroll position. */
const seenTabs = (page: Page) =>
  page.evaluate(() => ({
    names: [...document.querySelectorAll('[role=tab]:not([data-slot=space-panel] *)')].map((tab) =>
      tab.getAttribute('aria-label'),
    ),
    active: document
      .querySelector('[role=tab][aria-selected=true]:not([data-slot=space-panel] *)')
      ?.getAttribute('aria-label'),
    scrolled: Math.max(...[...document.querySelectorAll('main *')].map(({ scrollTop }) => scrollTop)),
  }))
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

async function signInByMail(page: Page): Promise<void> {
  const mails = vi.spyOn(console, 'log').mockImplementation(() => {})
  onTestFinished(() => mails.mockRestore())
  await page.getByLabel('Email').fill('mira@larkfield.example')
  await page.keyboard.press('Enter')
  const mail = await until('the mail', () => mails.mock.calls.flat().find((line) => String(line).startsWith('Mail to')))
  await page.getByRole('textbox', { name: 'Sign-in code' }).waitFor()
  await page.keyboard.type(/\d{6}$/.exec(String(mail))![0])
}

it('signs in with a mailed code, and shows the workspace that was chosen', async () => {
  const { start, address } = await serve()
  const application = await start({ server: address })
  const page = await application.window()
  await signInByMail(page)

  await page.getByRole('button', { name: 'Switch workspace' }).click()
  await page.getByRole('menuitem', { name: /Rowing/ }).click()
  await until('the other workspace', async () => (await stored(page)).url === '/rowing-club/issues')
  await page.getByRole('navigation', { name: 'Spaces' }).getByRole('link', { name: 'Work' }).waitFor()
  await page.getByRole('heading', { name: 'Work' }).waitFor()
  expect(await seenTabs(page)).toMatchObject({ names: ['Issues'], active: 'Issues' })
  await page.locator('main [data-peek-target]').first().waitFor()

  const ground = () => page.locator('[data-qv=page]').evaluate((own) => getComputedStyle(own).backgroundColor)
  const light = await ground()
  await page.emulateMedia({ colorScheme: 'dark' })
  await until('the dark look', async () => (await ground()) !== light)
})

it('finds the tabs of two windows as they were left, scrolled and pinned', async () => {
  const { start } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  await page.keyboard.press('Control+,')
  await page.getByRole('button', { name: 'New tab' }).click()
  await goTo(page, '/larkfield/projects')
  await tab(page, 'Projects').waitFor()
  await tab(page, 'Settings').press('Shift+F10')
  await page.getByRole('menuitem', { name: 'Pin tab' }).press('Enter')
  const club = await openWorkspaceWindow(application, page, 'rowing-club')
  await account(club).waitFor()
  await club.keyboard.press('Control+,')
  await tab(club, 'Settings').waitFor()

  await page.keyboard.press('Control+1')
  await application.move(page, { height: 600 })
  await expect.poll(() => page.evaluate(() => innerHeight)).toBeLessThanOrEqual(600)
  await page
    .getByRole('link', { name: 'Profile' })
    .or(page.getByRole('link', { name: 'Account' }))
    .hover()
  await page.mouse.wheel(0, 150)
  await until('the page to scroll', async () => (await seenTabs(page)).scrolled === 150)
  const left = await seenTabs(page)
  expect(left).toMatchObject({ names: ['Settings, pinned', 'Issues', 'Projects'], active: 'Settings, pinned' })

  await application.quit()
  const again = await application.startAgain()
  const [first, second] = await until('both windows', async () => {
    const pages = await again.windows()
    return pages.length === 2 && pages
  })
  await expect.poll(() => seenTabs(first!)).toEqual(left)
  await tab(second!, 'Settings').waitFor()
  expect((await seenTabs(second!)).names).toEqual(['Issues', 'Settings'])
})

it('is used by keyboard alone', async () => {
  const { start } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  // The second key must follow within 1.2 seconds. It is sent at once, because a busy page responds late to the first.
  const pressSequence = (...keys: string[]) => Promise.all(keys.map((key) => page.keyboard.press(key)))
  const names = async () => (await seenTabs(page)).names.join()

  await press('Control+,')
  await tab(page, 'Settings').focus()
  await press('Delete')
  await expect.poll(names).toBe('Issues')

  await page.getByRole('button', { name: 'New tab' }).press('Enter')
  await pressSequence('g', 'a')
  await expect.poll(names).toBe('Issues,Agents')
  await press('Control+1')
  await expect.poll(async () => (await seenTabs(page)).active).toBe('Issues')
  await press('Control+9')
  await expect.poll(async () => (await seenTabs(page)).active).toBe('Agents')
  await press('Control+w')
  await expect.poll(names).toBe('Issues')

  await pressSequence('g', 'p')
  await tab(page, 'Projects').waitFor()
  await press('Control+[')
  await tab(page, 'Issues').waitFor()
  await press('Control+]')
  await tab(page, 'Projects').waitFor()

  const team = page.getByRole('navigation', { name: 'Spaces' }).getByRole('link', { name: 'Team' })
  await team.focus()
  await press('Shift+F10')
  await page.getByRole('menuitem', { name: 'Copy link' }).waitFor()
  await press('Escape')
  await until('the focus to come back', () => team.evaluate((link) => link === document.activeElement))
  await press('Enter')
  await page.getByRole('heading', { name: 'Team' }).waitFor()

  const panel = page.locator('[data-slot=space-panel]')
  await panel.getByRole('link', { name: 'Squads' }).press('Enter')
  await tab(page, 'Squads').waitFor()
  await press('Control+b')
  await panel.waitFor({ state: 'hidden' })
})

it('moves on to another workspace when the one on screen is deleted elsewhere', async () => {
  const { start, server } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  await until('the realtime connection', () => application.log.includes('[ws] connected'))
  const workspaces = await callServer<{ id: string; slug: string }[]>(server, 'GET /api/workspaces')
  const notice = page.getByText('This workspace was deleted').waitFor()
  await callServer(server, `DELETE /api/workspaces/${workspaces.find(({ slug }) => slug === 'larkfield')!.id}`)
  await notice
  await until('the other workspace', async () => (await stored(page)).url === '/rowing-club/issues')
  expect((await stored(page)).workspaces).toEqual(['rowing-club'])
  await account(page).waitFor()
})

it('opens a link that came before the sign-in at its comment, and only says so when it is for another server', async () => {
  const { start, link, address, server } = await serve()
  const timeline = await callServer<TimelineEntry[]>(server, 'GET /api/issues/LRK-482/timeline')
  const anchor = `#comment-${timeline.findLast(({ type }) => type === 'comment')!.id}`
  const issue = `/larkfield/issues/LRK-482${anchor}`
  const application = await start({ server: address, arguments: [link(issue)] })
  const page = await application.window()
  await signInByMail(page)
  await until('the issue', async () => (await stored(page)).url === issue)
  await until('its comment to be in view', () =>
    page.locator(anchor).evaluate((comment) => comment.getBoundingClientRect().top < innerHeight),
  )

  await application.startSecond([link('/larkfield/issues/LRK-479', 'https://other.example')])
  await page.getByText('This link belongs to another server').waitFor()
  await application.startSecond([link('/elsewhere/issues/ABC-1')])
  await page.getByText('You are not in this link’s workspace').waitFor()
  expect((await stored(page)).url).toBe(issue)
})

it('asks before a link signs somebody else in, and changes nothing when declined', async () => {
  const { start, tokenOf } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  const before = await stored(page)

  const signIn = () => application.startSecond([`quorvel://auth/callback?token=${tokenOf('jonas@larkfield.example')}`])
  await signIn()
  const question = page.getByRole('alertdialog')
  await question.getByText('jonas@larkfield.example').waitFor()
  await question.getByRole('button', { name: 'Cancel' }).click()
  await question.waitFor({ state: 'detached' })
  expect(await stored(page)).toEqual(before)

  await signIn()
  await question.getByRole('button', { name: 'Sign in' }).click()
  await until('the other account', async () => {
    const { token } = await stored(page)
    return token !== null && token !== before.token
  })
  await account(page).click()
  await page.getByText('jonas@larkfield.example').waitFor()
})

it('signs out of all windows at once and leaves neither tabs nor anything else of theirs behind', async () => {
  const { start } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  const club = await openWorkspaceWindow(application, page, 'rowing-club')
  await account(club).waitFor()
  await openIssueWindow(application, page, 'LRK-482')
  expect((await stored(page)).workspaces.toSorted()).toEqual(['larkfield', 'rowing-club'])
  await showAs(page, 'List')
  /** Returns the keys that a window has stored for a workspace, such as drafts, views and open sections. */
  const keptOf = (window: Page) =>
    window.evaluate(() => Object.keys(localStorage).filter((key) => /:(larkfield|rowing-club)$/.test(key)))
  await until('the view to be kept', async () => (await keptOf(page)).length > 0)
  // The issue's window must have finished loading, because it could otherwise store the visit after the sign-out.
  await until('the visit to be kept', async () => (await keptOf(club)).includes('quorvel_recent_issues:larkfield'))

  await goTo(page, '/larkfield/settings?tab=tokens')
  await page.getByRole('textbox', { name: /token/i }).click()
  await page.keyboard.type('Build', { delay: 30 })
  const signOut = async (answer: 'Keep editing' | 'Discard changes') => {
    await account(club).click()
    await club.getByRole('menuitem', { name: 'Sign out' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: answer }).click()
  }
  await signOut('Keep editing')
  expect(await page.getByRole('textbox', { name: /token/i }).inputValue()).toBe('Build')
  await signOut('Discard changes')
  await until('the other windows to close', async () => (await application.shell.windows()).length === 1)
  await club.getByRole('button', { name: 'Email me a code' }).waitFor()
  expect(await stored(club)).toEqual({ token: null, url: undefined, workspaces: [] })
  expect(await keptOf(club)).toEqual([])
})

/** Returns the files in a folder that contain the text unencrypted. */
const filesWith = (folder: string, text: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter((file) => readFileSync(file).includes(text))

it('seals the session, shares it renewed with every window, and opens it at the next start', async () => {
  const { start, sessionOf, address, server } = await serve()
  const { store } = server
  const oneDay = 24 * 60 * 60 * 1000
  const first = sessionOf('mira@larkfield.example', oneDay) // expires soon, so the client renews it immediately
  const sessions = () =>
    store.db.all<Session>("SELECT * FROM sessions WHERE user_id = ? AND kind = 'session'", [first.user_id])
  const before = sessions().length

  const application = await start({ server: { ...address, token: first.token } })
  const page = await application.window()
  await account(page).waitFor()
  const club = await openWorkspaceWindow(application, page, 'rowing-club')
  await account(club).waitFor()
  await until('the renewed session', () => sessions().length > before)
  const tokens = sessions().map((session) => signed(store, session))
  endSession(store, first.id)
  for (const [window, slug] of [[page, 'larkfield'] as const, [club, 'rowing-club'] as const]) {
    await goTo(window, `/${slug}/projects`)
    await tab(window, 'Projects').waitFor()
    await window.reload()
    await account(window).waitFor()
  }

  await application.quit()
  expect(tokens.flatMap((token) => filesWith(application.home, token))).toEqual([])
  // The person doesn't unlock the keyring at one start, and takes two seconds for it at the next.
  const locked = await application.startAgain({ server: address, environment: { DESKTOP_SHELL_KEYRING: 'refused' } })
  await until('both windows', async () => (await locked.windows()).length === 2)
  for (const window of await locked.windows()) await window.getByRole('button', { name: 'Email me a code' }).waitFor()
  await locked.quit()
  const again = await locked.startAgain({ environment: { DESKTOP_SHELL_KEYRING: '2000' } })
  await until('both windows', async () => (await again.windows()).length === 2)
  for (const window of await again.windows()) await account(window).waitFor()
})

it('signs in to both windows at once after a start with a locked keyring', async () => {
  const { start, address } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  await account(await openWorkspaceWindow(application, page, 'rowing-club')).waitFor()
  await application.quit()

  const locked = await application.startAgain({ server: address, environment: { DESKTOP_SHELL_KEYRING: 'refused' } })
  await until('both windows', async () => (await locked.windows()).length === 2)
  const [first, second] = await locked.windows()
  await second!.getByLabel('Email').waitFor()
  await signInByMail(first!)
  await account(first!).waitFor()
  await second!.evaluate(() => window.dispatchEvent(new Event('focus')))
  await account(second!).waitFor()
  expect(await locked.shell.windows()).toHaveLength(2)
})

it('stays signed in without a keyring, and seals the session once there is one', async () => {
  const { start, address, server } = await serve()
  const { token } = server
  const application = await start({ environment: { DESKTOP_SHELL_KEYRING: 'none' } })
  const page = await application.window()
  await account(page).waitFor()
  expect((await stored(page)).token).toBe(token)
  await application.quit()
  expect(filesWith(application.home, token)).not.toEqual([])
  expect(application.log.split('this system offers no encryption')).toHaveLength(2)
  expect(application.log).not.toContain(token)

  const again = await application.startAgain({ server: address, environment: {} })
  const next = await again.window()
  await account(next).waitFor()
  expect((await stored(next)).token).toMatch(/^sealed:/)
})

it('tells another server nothing of the session, and finds it again at its own', async () => {
  const { start, address } = await serve()
  const application = await start()
  await account(await application.window()).waitFor()
  await application.quit()

  const heard: { path: string; headers: string }[] = []
  const other = createServer((request, response) => {
    heard.push({ path: request.url ?? '', headers: JSON.stringify(request.headers) })
    response.writeHead(401, { 'content-type': 'application/json' }).end('{"error":"no session"}')
  })
  await new Promise<void>((resolve) => other.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void other.close())
  const url = `http://127.0.0.1:${(other.address() as AddressInfo).port}`
  const elsewhere = await application.startAgain({ server: { url, wsUrl: url.replace('http', 'ws') } })
  await (await elsewhere.window()).getByLabel('Email').waitFor()
  await until('a request', () => heard.length)
  await elsewhere.quit()
  expect(heard.filter(({ path, headers }) => /bearer|token/i.test(path + headers))).toEqual([])

  const again = await application.startAgain({ server: address })
  await account(await again.window()).waitFor()
})
