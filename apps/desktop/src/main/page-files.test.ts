/*
 * Serves a temporary folder under the page's scheme and checks the status and text of each reply.
 * The handler is looked up by the scheme that was announced, so the test also fails if the pages
 * are served under a different one.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, it, onTestFinished, vi } from 'vitest'
import { announcePageScheme, servePageFiles } from './page-files.ts'

const electron = vi.hoisted(() => ({
  schemes: [] as string[],
  handlers: new Map<string, (request: Request) => Promise<Response>>(),
}))
vi.mock('electron', () => ({
  app: { isPackaged: true },
  net: { fetch: async (url: string) => new Response(readFileSync(fileURLToPath(url))) },
  protocol: {
    registerSchemesAsPrivileged: (schemes: { scheme: string }[]) =>
      void electron.schemes.push(...schemes.map(({ scheme }) => scheme)),
    handle: electron.handlers.set.bind(electron.handlers),
  },
}))

it('serves the built pages under the scheme that it announces, and nothing else', async () => {
  // The space in the name checks that the folder's path survives the conversion to a file URL and
  // back.
  const folder = mkdtempSync(join(tmpdir(), 'page files '))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(join(folder, 'index.html'), '<title>Dravik</title>')

  announcePageScheme()
  servePageFiles(folder)
  const [scheme = ''] = electron.schemes
  const request = async (path: string) => {
    const response = await electron.handlers.get(scheme)!({ url: `${scheme}://quorvel/${path}` } as Request)
    return `${response.status} ${await response.text()}`
  }
  expect(await request('index.html')).toBe('200 <title>Dravik</title>')
  expect(await request('missing.js')).toBe('404 ')
  // URL parsing doesn't treat %2f as a slash, so the dots survive until the path is decoded. The
  // joined path then lies outside the folder and is refused.
  expect(await request('..%2f..%2fetc/passwd')).toBe('404 ')
})
