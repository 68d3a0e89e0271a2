import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { accountButton, goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

/** Returns undefined if the browser doesn't respond, as happens while it deletes databases. */
const indexDatabases = (page: Page) =>
  page.evaluate(async () => {
    const noAnswer = new Promise<undefined>((resolve) => setTimeout(resolve, 2000))
    const databases = await Promise.race([indexedDB.databases(), noAnswer])
    return databases?.flatMap(({ name }) => (name?.startsWith('quorvel-search-index') ? [name] : []))
  })

/** Returns the palette's results after the search for this text has finished. */
async function search(page: Page, text: string): Promise<string[]> {
  await page.keyboard.press('Control+k')
  await page.getByRole('combobox').fill(text)
  const rows = page.locator('[data-type=issue]')
  await page.locator('[data-type=issue]:not([aria-disabled=true]), [role=status]:not([aria-busy])').first().waitFor()
  const found = await rows.allTextContents()
  await page.keyboard.press('Escape')
  await page.getByRole('combobox').waitFor({ state: 'detached' })
  return found
}

it('searches a local copy of the workspace, keeps it for the next start with another issue prefix, and removes it on signing out', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const first = await application.window()
  await accountButton(first).waitFor()
  const requests: string[] = []
  first.on('request', (request) => void requests.push(new URL(request.url()).pathname))
  await until('the copy to answer', async () => {
    requests.length = 0
    const found = await search(first, '#ferry')
    return found.length > 0 && !requests.includes('/api/issues/search')
  })
  expect(await indexDatabases(first)).toHaveLength(1)
  expect((await search(first, '#LRK-482'))[0]).toContain('Offline edits are lost')

  await callServer(server, 'POST /api/issues/LRK-482/comments', { content: 'The zeppelin was in the way.' })
  await until('a new comment to be found', async () => (await search(first, '#zeppelin'))[0]?.includes('LRK-482'))

  await goTo(first, '/larkfield/issues/LRK-482')
  await first.getByRole('tab', { name: 'LRK-482' }).waitFor()
  await application.quit()
  const [workspace] = await callServer<{ id: string }[]>(server, 'GET /api/workspaces')
  await callServer(server, `PATCH /api/workspaces/${workspace?.id}`, { issue_prefix: 'NEW' })
  const page = await (await application.startAgain()).window()
  const snapshots: string[] = []
  page.on('request', (request) => {
    if (request.url().includes('/search-index/snapshot')) snapshots.push(request.url())
  })
  await accountButton(page).waitFor()
  await page.getByRole('tab', { name: 'NEW-482' }).waitFor()
  expect((await search(page, '#zeppelin'))[0]).toContain('NEW-482')
  expect(snapshots).toEqual([])

  await accountButton(page).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await until('the copy to be gone', async () => (await indexDatabases(page))?.length === 0)
})

it('keeps the copies of two workspaces apart after a look at the other one', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  const showWorkspace = async (name: string, issue: string) => {
    await page.getByRole('button', { name: 'Switch workspace' }).click()
    await page.getByRole('menuitem', { name }).click()
    await page.getByText(issue).first().waitFor()
  }
  await showWorkspace('Rowing Club', 'Sauna rota for December')
  await showWorkspace('Larkfield', 'Webhook retries stop')
  const strayed: string[] = []
  page.on('request', (request) => {
    if (request.headers()['x-workspace-slug'] === 'rowing-club') strayed.push(request.url())
  })
  const other = await application.nextWindow(() => page.keyboard.press('Control+Shift+N'))
  await other.waitForRequest(/search-index.changes/)
  expect((await search(page, '#ferry')).length).toBeGreaterThan(0)
  expect(await search(page, '#sauna')).toEqual([])
  expect(strayed).toEqual([])
})
