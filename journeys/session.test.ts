import type { Page } from 'playwright'
import { expect, it, onTestFinished } from 'vitest'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { users } from '@quorvel/workspace-server/engine/people.ts'
import { startSession } from '@quorvel/workspace-server/engine/tokens.ts'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { type ApplicationOptions, startApplication } from './support/application.ts'
import { until } from './support/until.ts'

// Stands in the page, where the functions given to evaluate() run.
declare const desktopAPI: DesktopAPI

/** In this process, so that a journey can sign in as anybody. */
async function serve() {
  const server = await startServer({ variant: 'demo' })
  onTestFinished(() => server.stop())
  const { url: apiUrl, store } = server
  const tokenOf = (email: string) =>
    startSession(store, users.list(store).find((user) => user.email === email)!.id).token
  const link = (path: string, host = apiUrl) => `quorvel://open/issue?url=${encodeURIComponent(host + path)}`
  const start = (options: ApplicationOptions = {}) =>
    startApplication({ server: { url: apiUrl, wsUrl: server.wsUrl, appUrl: apiUrl, token: server.token }, ...options })
  return { start, tokenOf, link }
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
const account = (page: Page) => page.getByRole('button', { name: 'Account' })

it('opens a link that came before the sign-in at its comment, and only says so when it is for another server', async () => {
  const { start, link } = await serve()
  const issue = '/larkfield/issues/LRK-482#comment-7'
  const application = await start({ arguments: [link(issue)] })
  const page = await application.window()
  await until('the issue', async () => (await stored(page)).url === issue)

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

it('signs out of all windows at once and leaves no tabs behind', async () => {
  const { start } = await serve()
  const application = await start()
  const page = await application.window()
  await account(page).waitFor()
  const club = await application.nextWindow(() => page.evaluate(() => desktopAPI.openWorkspaceWindow('rowing-club')))
  await account(club).waitFor()
  await application.nextWindow(() =>
    page.evaluate(() => desktopAPI.openIssueWindow({ path: '/larkfield/issues/LRK-482', title: 'LRK-482' })),
  )
  expect((await stored(page)).workspaces.toSorted()).toEqual(['larkfield', 'rowing-club'])

  await account(club).click()
  await club.getByRole('menuitem', { name: 'Sign out' }).click()
  await until('the other windows to close', async () => (await application.shell.windows()).length === 1)
  await club.getByRole('button', { name: 'Email me a code' }).waitFor()
  expect(await stored(club)).toEqual({ token: null, url: undefined, workspaces: [] })
})
