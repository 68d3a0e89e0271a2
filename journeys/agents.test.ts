/*
 * Goes through the life of agents and squads in one window: a run that is stopped, settings opened
 * by button and by URL, a squad from creation to archive, and finally a new agent. It is one long
 * test, and each part begins on the page where the one before ended. Some changes are made by
 * direct server calls while the window is open, so the waits after them also check that the page
 * updates by itself.
 */
import type { Agent } from '@quorvel/core/types/agent.ts'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'

it('follows an agent’s work and settings, and runs a squad from its start to its archive', async () => {
  const server = await startServer()
  const agents = await callServer<Agent[]>(server, 'GET /api/agents')
  const fern = agents.find(({ name }) => name === 'Fern')!
  const application = await startApplication({ server })
  const page = await application.window()
  const team = page.getByRole('navigation', { name: 'Spaces' }).getByRole('link', { name: 'Team' })
  await team.click()
  await page.getByRole('link', { name: 'All agents' }).click()
  await page.getByRole('row', { name: /^Fern/ }).click()

  // A run is listed as active while it works and as finished after it was cancelled.
  const title = 'Keep the photos practice:long'
  // Assigning the issue to the agent whose page is open makes the run appear there, with no visit
  // to the issue itself.
  await callServer(server, 'POST /api/issues', { title, status: 'todo', assignee_type: 'agent', assignee_id: fern.id })
  const now = page.getByRole('region', { name: 'Now' })
  await now.getByText(title).hover()
  await now
    .getByText(/Started/)
    .last()
    .waitFor()
  await now.getByRole('button', { name: 'Stop this run' }).last().click()
  const recent = page.getByRole('region', { name: 'Recent work' })
  await recent.getByText(title).waitFor()
  await recent.getByText('Cancelled').first().waitFor()

  // A dialog that is opened by its URL must not change the scroll position of the page below.
  const scroller = page.locator('[data-tab-scroll-root=object-page]')
  const position = () => scroller.evaluate((element) => element.scrollTop)
  // The browser limits this value to what the page can scroll, so the position is read back
  // instead of assumed to be 200.
  await scroller.evaluate((element) => (element.scrollTop = 200))
  const before = await position()
  // Guards the comparison below: on a page too short to scroll, both positions would be 0 and the
  // test would pass without proving anything.
  expect(before).toBeGreaterThan(0)
  await page.getByRole('button', { name: 'All settings' }).click()
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Escape')
  // The position is compared after the dialog has left the document, so that a jump during closing
  // is caught as well.
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(await position()).toBe(before)

  // Another user changes the model. Then a link leads to the conversation starters.
  await callServer(server, `PATCH /api/agents/${fern.id}`, { model: 'lark-9' })
  // The window is not reloaded after the call, so the button can show the new model only if the
  // change reached the open page.
  await page
    .getByRole('button', { name: /^Model/ })
    .getByText('lark-9')
    .waitFor()
  await goTo(page, `/larkfield/agents/${fern.id}?view=general&focus=conversation_starters`)
  // Waits for the marked element inside the dialog, which shows that the URL led to the setting
  // and did not merely open the dialog.
  await page.getByRole('dialog').locator('[data-focused]').waitFor()
  await page.keyboard.press('Escape')

  await page.getByRole('link', { name: 'Squads' }).click()
  await page.getByRole('button', { name: 'New squad' }).click()
  // A locator is looked up again at each use, so this one stays valid although the dialog does not
  // exist until it has opened.
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Name', { exact: true }).fill('Night shift')
  await dialog.getByRole('button', { name: /Choose an agent/ }).click()
  await page.getByRole('option', { name: 'Fern' }).click()
  await dialog.getByRole('button', { name: 'Create squad' }).click()
  await page.getByRole('heading', { name: 'Night shift' }).waitFor()
  await page.getByRole('button', { name: 'Add a role' }).click()
  await page.getByRole('textbox', { name: 'Role' }).fill('Watches the build')
  await page.keyboard.press('Enter')
  // The role is saved with Enter, and its reappearance as a button shows that the text field has
  // closed.
  await page.getByRole('button', { name: '· Watches the build' }).waitFor()

  await page.getByRole('link', { name: 'Squads' }).first().click()
  const row = page.getByRole('row', { name: /^Night shift/ })
  // The pointer is placed on the row before its button is used, and the button is searched within
  // the row, since other rows may offer one with the same name.
  await row.hover()
  await row.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Archive' }).click()
  // The confirmation has the role of an alert dialog, so the locator for ordinary dialogs would
  // not find it.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Archive squad' }).click()
  await row.waitFor({ state: 'detached' })

  // Creates an agent, from choosing its runtime to its own page.
  await page.getByRole('link', { name: 'All agents' }).click()
  const main = page.getByRole('main')
  await main.getByRole('button', { name: 'New agent' }).click()
  await main.getByRole('searchbox').fill('claude')
  await main
    .getByRole('button', { name: /^Claude/ })
    .first()
    .click()
  await main.getByRole('button', { name: 'Next' }).click()
  await main.getByRole('textbox', { name: 'Name', exact: true }).fill('Scout')
  await main.getByRole('button', { name: 'Create agent' }).click()
  await main.getByRole('heading', { name: 'Scout is ready to work' }).waitFor()
  await main.getByText('Open agent').click()
  // The exact match matters: the heading awaited two steps earlier also contains the name, and a
  // loose match could be met before the agent's own page is open.
  await main.getByRole('heading', { name: 'Scout', exact: true }).waitFor()
})
