import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, it, onTestFinished } from 'vitest'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { until } from './support/until.ts'

const ISSUE = 'LRK-485'
const ISSUE_TITLE = 'Webhook retries stop after the first 500'

/** Starts a server that can be stopped and restarted with the same address and data. */
async function startRestartableServer() {
  const folder = mkdtempSync(join(tmpdir(), 'unsaved-text-'))
  const start = (port = 0) => startServer({ variant: 'demo', data: join(folder, 'data.db'), port })
  let server = await start()
  const { url, wsUrl, token } = server
  onTestFinished(async () => {
    await server.stop()
    rmSync(folder, { recursive: true })
  })

  /** Sends a request like another client. */
  async function request<Answer>(method: string, body?: object): Promise<Answer> {
    const response = await fetch(`${url}/api/issues/${ISSUE}`, {
      method,
      headers: {
        authorization: `Bearer ${token}`,
        'x-workspace-slug': 'larkfield',
        'content-type': 'application/json',
      },
      ...(body && { body: JSON.stringify(body) }),
    })
    expect(response.status).toBe(200)
    return (await response.json()) as Answer
  }
  return {
    addresses: { url, wsUrl, appUrl: url, token },
    stop: () => server.stop(),
    async startAgain() {
      server = await start(Number(new URL(url).port))
    },
    description: async () => (await request<{ description: string }>('GET')).description,
    describe: (description: string) => request('PATCH', { description }),
  }
}

const descriptionOf = (page: Page) => page.getByRole('textbox', { name: 'Description' })
const notSaved = (page: Page) => page.getByText('Not saved yet. Your text is kept.')
const conflict = (page: Page) => page.getByText('Someone changed this text at the same time.')

async function typeAtEnd(page: Page, words: string): Promise<void> {
  await descriptionOf(page).click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type(words)
}

it(
  'shows a description that could not be saved after a restart, and keeps it while it is changed further',
  { timeout: 120_000 },
  async () => {
    const server = await startRestartableServer()
    await server.describe('Retries stop.')
    const application = await startApplication({ server: server.addresses })
    const page = await application.window()
    await cardOf(page, ISSUE_TITLE).click()
    await descriptionOf(page).getByText('Retries stop.').waitFor()
    await server.stop()
    await typeAtEnd(page, ' Written while offline.')
    await notSaved(page).waitFor()
    await application.quit()

    await server.startAgain()
    await server.describe('Written by somebody else.')
    const again = await (await application.startAgain()).window()
    await conflict(again).waitFor()
    const text = () => descriptionOf(again).textContent()
    await expect.poll(text).toBe('Retries stop. Written while offline.')
    await typeAtEnd(again, ' And more.')
    await expect.poll(text).toBe('Retries stop. Written while offline. And more.')

    await again.reload()
    await conflict(again).waitFor()
    await expect.poll(text).toBe('Retries stop. Written while offline. And more.')
    expect(await server.description()).toBe('Written by somebody else.')
    await again.getByRole('button', { name: 'Save my version' }).click()
    await expect.poll(server.description).toBe('Retries stop. Written while offline. And more.')
    await conflict(again).waitFor({ state: 'detached' })
  },
)

it(
  'saves what was written offline on several visits to an issue once the server is back',
  { timeout: 120_000 },
  async () => {
    const server = await startRestartableServer()
    await server.describe('Retries stop.')
    const application = await startApplication({ server: server.addresses })
    const page = await application.window()
    const writeOnTwoVisits = async (shown: Page, first: string, second: string) => {
      await typeAtEnd(shown, first)
      await notSaved(shown).waitFor()
      await shown.getByRole('button', { name: 'Back' }).click()
      await descriptionOf(shown).waitFor({ state: 'detached' })
      await shown.getByRole('button', { name: 'Forward' }).click()
      await notSaved(shown).waitFor()
      await typeAtEnd(shown, second)
    }
    await cardOf(page, ISSUE_TITLE).click()
    await descriptionOf(page).getByText('Retries stop.').waitFor()
    await server.stop()
    await writeOnTwoVisits(page, ' One.', ' Two.')
    await application.quit()

    await server.startAgain()
    const again = await (await application.startAgain()).window()
    await expect.poll(server.description, { timeout: 20_000 }).toBe('Retries stop. One. Two.')
    await descriptionOf(again).getByText('One. Two.').waitFor()
    expect(await conflict(again).isVisible()).toBe(false)

    await server.stop()
    await writeOnTwoVisits(again, ' Three.', ' Four.')
    await notSaved(again).waitFor()
    await server.startAgain()
    await until(
      'the text to be saved',
      async () => (await server.description()) === 'Retries stop. One. Two. Three. Four.',
    )
    await notSaved(again).waitFor({ state: 'detached' })
  },
)
