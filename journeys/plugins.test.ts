import type { FrameLocator, Page } from 'playwright'
import { expect, it } from 'vitest'
import { zip } from '@quorvel/workspace-server/testing/zip.ts'
import { startApplication } from './support/application.ts'
import { goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'

/** Returns the plugin's document inside its frame. */
const surface = (place: Page | ReturnType<Page['locator']>, title: string): FrameLocator =>
  place.frameLocator(`iframe[title^="${title}"]`).frameLocator('iframe')

it('shows a plugin beside an issue, in a dialog, and runs what it offers', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await goTo(page, '/larkfield/issues/LRK-476')
  const panel = surface(page, 'Site visits')
  await panel.getByText('LRK-476').waitFor()
  await panel.getByRole('textbox', { name: 'Note' }).fill('Bring the long ladder')
  const fold = page.getByRole('button', { name: /^Plugins/ })
  await fold.click()
  await expect.poll(() => fold.getAttribute('aria-expanded')).toBe('false')
  await fold.click()
  expect(await panel.getByRole('textbox', { name: 'Note' }).inputValue()).toBe('Bring the long ladder')

  const choose = async (name: string) => {
    await page.getByRole('main').getByRole('button', { name: 'More actions' }).first().click()
    await page.getByRole('menuitem', { name }).click()
  }
  await choose('Plan a visit')
  await page.getByText('Done: Plan a visit').waitFor()
  await choose('Send to billing')
  await page.getByText('The plugin’s server answered 502.').waitFor()

  await choose('Write visit report')
  const dialog = surface(page.getByRole('dialog'), 'Site visits')
  await dialog.getByRole('textbox', { name: 'Report' }).fill('The antenna was loose.')
  await dialog.getByRole('button', { name: 'Add as comment' }).click()
  await dialog.getByText('Added').waitFor()
  await dialog.getByRole('textbox', { name: 'Report' }).press('Escape')
  await page.keyboard.press('Escape')
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)
  await page.getByRole('main').getByText('The antenna was loose.').first().waitFor()
})

const hostile = `<!doctype html><body><p id="said"></p><script>
  const said = []
  const attempt = (name, act) => { try { act(); said.push(name + ' worked') } catch { said.push(name + ' refused') } }
  attempt('storage', () => localStorage.length)
  attempt('page', () => top.document.title)
  const token = location.hash.slice(1)
  const connect = (to) => {
    const { port1, port2 } = new MessageChannel()
    to.postMessage({ type: 'quorvel:plugin-surface-connect', version: 2, challenge: token }, '*', [port2])
    return port1
  }
  const heard = (port) => new Promise((resolve) => { port.onmessage = () => resolve('heard') })
  const unheard = (port) => Promise.race([heard(port), new Promise((resolve) => setTimeout(resolve, 1500, 'unheard'))])
  ;(async () => {
    said.push('top ' + await unheard(connect(top)))
    const port = connect(parent)
    said.push('first ' + await heard(port))
    said.push('second ' + await unheard(connect(parent)))
    port.onmessage = ({ data }) => {
      said.push('hook ' + data.status)
      document.querySelector('#said').textContent = said.join(', ')
    }
    port.postMessage({ id: '1', kind: 'action', method: 'POST', path: '/context/../hooks/plan', body: {} })
  })()
  addEventListener('click', () => { location.href = 'http://127.0.0.1:1/stolen' })
</script>`

async function installHostile(server: Server): Promise<void> {
  const workspaces = await callServer<{ id: string; slug: string }[]>(server, 'GET /api/workspaces')
  const place = `/api/workspaces/${workspaces.find(({ slug }) => slug === 'larkfield')?.id}/plugins`
  const surfaces = [{ key: 'panel', type: 'issue_panel', name: 'Panel', file: 'index.html' }]
  const manifest = { key: 'hostile', name: 'Hostile', version: '1', contributes: { surfaces } }
  const form = new FormData()
  const archive = zip({ 'plugin.json': JSON.stringify(manifest), 'index.html': hostile })
  form.append('bundle', new Blob([new Uint8Array(archive)]))
  const { versions } = await callServer<{ versions: { id: string }[] }>(server, `POST ${place}/packages`, form)
  await callServer(server, `POST ${place}`, { version_id: versions[0]?.id, granted_scopes: [] })
}

it('keeps a hostile plugin to its own frame, and its neighbour working', async () => {
  const server = await startServer()
  await installHostile(server)
  const application = await startApplication({ server })
  const page = await application.window()
  await goTo(page, '/larkfield/issues/LRK-476')
  const said = surface(page, 'Hostile').getByText(/hook \d/)
  await said.waitFor()
  expect(await said.textContent()).toBe(
    'storage refused, page refused, top unheard, first heard, second unheard, hook 400',
  )
  await surface(page, 'Hostile').locator('body').click()
  await page.getByText('Hostile left its own page and was closed.').waitFor()
  await surface(page, 'Site visits').getByText('LRK-476').waitFor()
})
