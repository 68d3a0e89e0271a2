import { existsSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from './support/application.ts'
import { until } from './support/until.ts'

declare const desktopAPI: DesktopAPI

/** A server like any other: it has never heard of the application, nor of questions from other origins. */
const server = createServer(({ method, url }, response) => {
  if (url === '/file') response.setHeader('Content-Disposition', 'attachment; filename="notes.txt"')
  response.writeHead(method === 'OPTIONS' ? 405 : 200).end('for members only')
})
let serverUrl: string
let application: Application

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  serverUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const addresses = { url: serverUrl, wsUrl: serverUrl.replace('http', 'ws'), appUrl: serverUrl }
  application = await startApplication({ packaged: true, server: addresses })
  return () => void server.close()
})

test('a page stays where it is; only web addresses leave it, and only for the browser', async () => {
  const page = await application.window()
  const home = page.url()
  const addresses = ['https://team.example/a', 'file:///etc/passwd', 'javascript:alert(1)', 'mailto:a@team.example']
  for (const address of addresses) {
    await page.evaluate(async (url) => {
      open(url)
      await desktopAPI.openExternal(url)
      if (!url.startsWith('javascript:')) location.assign(url)
    }, address)
  }
  await until('the blocked addresses in the log', () => application.log.includes('blocked will-navigate'))
  expect(page.url()).toBe(home)
  expect(await application.windows()).toHaveLength(1)
  const { openedAddresses } = await application.shell.records()
  expect(new Set(openedAddresses)).toEqual(new Set(['https://team.example/a']))
  expect(application.log).not.toContain('passwd')
})

test('the page reads its server’s answers; a frame with somebody’s HTML does not', async () => {
  const page = await application.window()
  const read = (url: string) =>
    fetch(url, {
      headers: { authorization: 'Bearer secret', 'x-workspace-slug': 'acme' },
      credentials: 'include',
    }).then(
      (answer) => answer.text(),
      () => 'refused',
    )
  expect(await page.evaluate(read, `${serverUrl}/api/me`)).toBe('for members only')

  const frameAnswer = page.evaluate(
    ([source, url]) =>
      new Promise((resolve) => {
        addEventListener('message', ({ data }) => resolve(data), { once: true })
        const frame = document.createElement('iframe')
        frame.setAttribute('sandbox', 'allow-scripts')
        frame.srcdoc = `<script>(${source})('${url}').then((text) => parent.postMessage(text, '*'))</script>`
        document.body.append(frame)
      }),
    [String(read), `${serverUrl}/api/me`],
  )
  expect(await frameAnswer).toBe('refused')
})

test('a download goes to the Downloads folder, and only from the web', async () => {
  const page = await application.window()
  await page.evaluate(
    (url) => desktopAPI.downloadURL('file:///etc/passwd').then(() => desktopAPI.downloadURL(url)),
    `${serverUrl}/file`,
  )
  const file = join(application.home, 'Downloads/notes.txt')
  await until('the file', () => existsSync(file))
  expect(readFileSync(file, 'utf8')).toBe('for members only')
  expect((await application.shell.records()).downloads).toHaveLength(1)
  expect(application.log).toContain('[security] blocked downloadURL: scheme=file:')
})
