import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { ContextMenuRequest, DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from './support/application.ts'
import { until } from './support/until.ts'

declare const desktopAPI: DesktopAPI

/** Sends a request like the application does. Runs inside pages. */
const read = (url: string) =>
  fetch(url, { headers: { authorization: 'Bearer secret', 'x-workspace-slug': 'acme' }, credentials: 'include' }).then(
    (answer) => answer.text(),
    () => 'refused',
  )

const received: string[] = []
/** A server without CORS support. */
const server = createServer(({ method, url }, response) => {
  received.push(`${method} ${url}`)
  if (url === '/frame') {
    response.setHeader('Content-Type', 'text/html')
    response.end(`<script>(${String(read)})('/api/me').then((text) => parent.postMessage(text, '*'))</script>`)
    return
  }
  response.setHeader('Cache-Control', 'max-age=600')
  if (url === '/file') response.setHeader('Content-Disposition', 'attachment; filename="notes.txt"')
  response.writeHead(method === 'OPTIONS' ? 405 : 200).end('for members only')
})
let serverUrl: string
let application: Application

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  serverUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const addresses = { url: serverUrl, wsUrl: serverUrl.replace('http', 'ws') }
  const shell = join(process.env['QUORVEL_STATE']!, 'login-shell')
  writeFileSync(shell, '#!/bin/sh\nenv > "$HOME/draft" && mv "$HOME/draft" "$HOME/environment"\n', { mode: 0o755 })
  const environment = { SHELL: shell, QUORVEL_DEV_AUTH_TOKEN: 'secret' }
  application = await startApplication({ packaged: true, server: addresses, environment })
  return () => void server.close()
})

test('no child process inherits a sign-in token', async () => {
  const file = join(application.home, 'environment')
  await until('the login shell', () => existsSync(file))
  const inherited = readFileSync(file, 'utf8')
  expect(inherited).toContain('PATH=')
  expect(inherited).not.toContain('QUORVEL_DEV_AUTH_TOKEN')
})

test('the menu neither reloads a page, which would discard text, nor opens the developer tools', async () => {
  const state = async () => (await application.shell.windows())[0]
  await until('the focus', async () => (await state())?.isFocused)
  for (const item of ['reload', 'forceReload', 'toggleDevTools'])
    await expect(application.shell.clickMenu(['viewMenu', item])).rejects.toThrow('The application menu has no')
  await application.shell.clickMenu(['viewMenu', 'togglefullscreen'])
  expect((await state())?.isFullScreen).toBe(true)
  await application.shell.clickMenu(['viewMenu', 'togglefullscreen'])
})

test('a page stays where it is; only web addresses leave it, and only for the browser', async () => {
  const page = await application.window()
  const home = page.url()
  const addresses = [
    'https://team.example/',
    'file:///etc/passwd?',
    'javascript:document.title=',
    'mailto:a@team.example?',
  ]
  for (const address of addresses) {
    await page.evaluate(async (url) => {
      const link = Object.assign(document.createElement('a'), { href: `${url}'link'`, target: '_blank' })
      document.body.append(link)
      link.click()
      link.remove()
      open(`${url}'script'`)
      await desktopAPI.openExternal(`${url}'bridge'`)
      location.assign(`${url}'away'`)
    }, address)
  }
  const opened = await until('the browser', async () => {
    const { openedAddresses } = await application.shell.records()
    return openedAddresses.length >= 3 && openedAddresses
  })
  await until('the blocked addresses in the log', () => application.log.includes('blocked will-navigate'))
  expect(opened.toSorted()).toEqual(['bridge', 'link', 'script'].map((way) => `https://team.example/'${way}'`))
  expect(page.url()).toBe(home)
  expect(await page.title()).not.toMatch(/link|script|bridge|away/)
  expect(await application.windows()).toHaveLength(1)
  expect(application.log).not.toContain('passwd')
})

test('a page may hear, but neither see nor know where it is', async () => {
  const page = await application.window()
  const states = await page.evaluate(() =>
    Promise.all(
      ['microphone', 'camera', 'geolocation'].map(async (name) => {
        const { state } = await navigator.permissions.query({ name: name as PermissionName })
        return state
      }),
    ),
  )
  expect(states).toEqual(['granted', 'denied', 'denied'])
})

test('the page reads its server’s answers; a frame with somebody’s HTML does not, and cannot run scripts in the page’s name', async () => {
  const page = await application.window()
  expect(await page.evaluate(read, `${serverUrl}/api/me`)).toBe('for members only')

  const firstMessage = page.evaluate(
    (url) =>
      new Promise((resolve) => {
        addEventListener('message', ({ data }) => resolve(data), { once: true })
        const frame = (content: object) => {
          const element = document.createElement('iframe')
          element.setAttribute('sandbox', 'allow-scripts')
          document.body.append(Object.assign(element, content))
          return new Promise((loaded) => element.addEventListener('load', loaded))
        }
        void frame({ srcdoc: '<script>parent.postMessage("ran", "*")</script>' }).then(() => frame({ src: url }))
      }),
    `${serverUrl}/frame`,
  )
  expect(await firstMessage).toBe('refused')
})

test('API responses are not cached, and need only one preflight for each URL', async () => {
  const page = await application.window()
  for (const path of ['/api/keys', '/api/keys', '/api/keys', '/picture'])
    await page.evaluate(read, `${serverUrl}${path}`)
  const preflightAndAnswers = ['OPTIONS', 'GET', 'GET', 'GET'].map((method) => `${method} /api/keys`)
  expect(received.filter((line) => line.endsWith('/api/keys'))).toEqual(preflightAndAnswers)

  const cache = join(application.userData, 'browser/Default/Cache/Cache_Data')
  const isStored = (path: string) =>
    readdirSync(cache).some((name) => name.endsWith('_0') && readFileSync(join(cache, name)).includes(serverUrl + path))
  await until('the stored picture', () => isStored('/picture'))
  expect(isStored('/api/keys')).toBe(false)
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

test('the application takes its keys first, and a right-click offers only what lies under it', async () => {
  const page = await application.window()
  await page.evaluate(() => {
    document.body.insertAdjacentHTML('afterbegin', '<a id="link" href="https://team.example/x">a link</a>')
  })
  for (const keys of ['F5', 'Control+r', 'Control+=']) await page.keyboard.press(keys)
  await until('the zoom', async () => (await application.state(page)).zoomLevel === 0.5)

  const asked = page.evaluate(() => new Promise<ContextMenuRequest>((resolve) => desktopAPI.onContextMenu(resolve)))
  // The link still exists, so none of the keys has reloaded the page.
  await page.click('#link', { button: 'right' })
  expect(await asked).toMatchObject({ id: 1, hasLink: true, canPaste: false })
  await page.evaluate(() => {
    desktopAPI.runContextMenuCommand({ id: 1, type: 'paste' })
    desktopAPI.runContextMenuCommand({ id: 1, type: 'copyLink' })
  })
  await until('the copied link', async () => (await application.shell.clipboard()) === 'https://team.example/x')
})

test('a notification is shown once nobody looks, and its click brings the item to a window', async () => {
  const page = await application.window()
  const notice = { slug: 'acme', title: 'News', body: '', issueKey: 'ABC-1' }
  await page.evaluate((value) => {
    desktopAPI.reportAuthSession('user-1')
    desktopAPI.showNotification({ ...value, itemId: 'seen' })
  }, notice)
  await application.shell.leaveApplication()
  const opened = page.evaluate((value) => {
    const item = new Promise((resolve) => desktopAPI.onInboxOpen(resolve))
    desktopAPI.showNotification({ ...value, itemId: 'seen' })
    desktopAPI.showNotification({ ...value, itemId: 'new' })
    desktopAPI.setUnreadBadge(3.7)
    return item
  }, notice)
  await until('the badge', async () => (await application.shell.records()).badge === 3)
  const { notifications } = await application.shell.records()
  expect(notifications).toHaveLength(1)
  await application.shell.touchNotification(notifications[0]!.id, 'click')
  expect(await opened).toEqual({ slug: 'acme', itemId: 'new', issueKey: 'ABC-1' })
  await until('the focus', async () => (await application.state(page)).isFocused)
})
