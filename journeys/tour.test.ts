import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import axe from 'axe-core'
import type { Page } from 'playwright'
import { expect, it, onTestFinished } from 'vitest'
import { users, workspaces } from '@quorvel/workspace-server/engine/people.ts'
import { createWorkspace } from '@quorvel/workspace-server/families/workspaces.ts'
import { startServer, type WorkspaceServer } from '@quorvel/workspace-server/server.ts'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { screenPaths, textKeys, unknownId } from './support/screens.ts'

/** Set TOUR_PICTURES to a folder to save a screenshot of each page. */
const pictures = process.env['TOUR_PICTURES']
/** Set TOUR_ONLY to a part of a path, such as "settings", to visit only those pages. */
const only = process.env['TOUR_ONLY'] ?? ''

const looks = [
  { name: 'english-light', languages: ['en-US'], colorScheme: 'light', size: { width: 1280, height: 800 } },
  { name: 'russian-dark', languages: ['ru'], colorScheme: 'dark', size: { width: 900, height: 600 } },
] as const
type Look = (typeof looks)[number]

it('shows every screen of a workspace at work', async () => {
  const server = await serve('demo')
  const workspace = workspaces.list(server.store).find(({ slug }) => slug === 'larkfield')!
  expect(await faultsOfAll(server, screenPaths(server.store, workspace), 'at-work')).toEqual([])
})

it('shows every screen of an empty workspace', async () => {
  const server = await serve('empty')
  const { store } = server
  // Complete the onboarding, which would otherwise cover every page.
  await callServer(server, 'POST /api/me/onboarding', {})
  const person = users.list(store)[0]!
  const workspace = createWorkspace({ store }, { name: 'New team', slug: 'new-team', issue_prefix: 'NEW' }, person.id)
  expect(await faultsOfAll(server, screenPaths(store, workspace), 'empty')).toEqual([])
})

async function serve(variant: 'demo' | 'empty') {
  const server = await startServer({ variant })
  onTestFinished(() => server.stop())
  return server
}

async function faultsOfAll(server: WorkspaceServer, paths: string[], what: string): Promise<string[]> {
  const found = await Promise.all(looks.map((look) => faultsOf(server, paths, look, what)))
  return found.flat()
}

/** Two applications visit half of the pages each, to save time. The second one starts while the first is already visiting. */
async function faultsOf(server: WorkspaceServer, paths: string[], look: Look, what: string): Promise<string[]> {
  const startVisitor = async () => {
    const application = await startApplication({ server, languages: [...look.languages] })
    return prepare(await application.window(), look)
  }
  const first = await startVisitor()
  const settings = await first.settingsPaths(paths.find((path) => path.endsWith('/settings'))!)
  const left = [...paths, ...settings].filter((path) => path.includes(only))
  const faults: string[] = []
  const visitScreens = async ({ visit }: typeof first) => {
    for (let path = left.shift(); path; path = left.shift()) {
      const picture = pictures && join(pictures, what, look.name, `${path.slice(1).replaceAll(/[^\w-]+/g, '-')}.png`)
      for (const fault of await visit(path, picture)) faults.push(`${path} (${look.name}): ${fault}`)
    }
  }
  await Promise.all([visitScreens(first), startVisitor().then(visitScreens)])
  return faults
}

/** Prepares a window for visiting pages, and records errors. */
async function prepare(page: Page, { colorScheme, size }: Look) {
  let heard: string[] = []
  const underWay = new Set<unknown>()
  page.on('pageerror', (error) => heard.push(`uncaught ${String(error)}`))
  page.on('console', (message) => {
    const text = message.text()
    // Failed requests are reported below with their URL.
    if (/^Failed to load resource|\[api\].*←/.test(text)) return
    if (message.type() === 'error' || text.includes('failed schema validation')) heard.push(text)
  })
  page.on('response', (response) => {
    const address = response.url()
    const isExpected = response.status() === 404 && address.includes(unknownId)
    if (response.status() >= 400 && !isExpected)
      heard.push(`${response.status()} for ${response.request().method()} ${address}`)
  })
  // Playwright doesn't report when a worker's script has loaded, so these requests are ignored.
  page.on('request', (request) => !request.url().includes('.worker-') && underWay.add(request))
  page.on('requestfinished', (request) => underWay.delete(request))
  page.on('requestfailed', (request) => underWay.delete(request))

  await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' })
  await page.setViewportSize(size)
  await page.locator('main').waitFor()
  await page.evaluate(axe.source)
  await page.evaluate((keys) => void Object.assign(globalThis, { textKeys: new Set(keys) }), textKeys())

  const goTo = async (path: string) => {
    await page.evaluate(open, path)
    const end = Date.now() + 15_000
    // After the last response the page must rest once more, because it still has to render the data.
    let hadResponses: boolean
    do {
      hadResponses = underWay.size === 0
      await page.evaluate(rest)
    } while (!hadResponses && Date.now() < end)
  }
  return {
    visit: async (path: string, picture?: string): Promise<string[]> => {
      heard = []
      await goTo(path)
      // On a busy machine the page can still be loading. Only faults that stay count.
      const end = Date.now() + 5000
      let seen: string[]
      do {
        seen = await page.evaluate(findFaults)
      } while (seen.length > 0 && Date.now() < end)
      if (picture) {
        mkdirSync(join(picture, '..'), { recursive: true })
        await page.screenshot({ path: picture })
      }
      return [...heard, ...seen]
    },
    /** Returns the paths of the settings tabs from their navigation. */
    settingsPaths: async (path: string): Promise<string[]> => {
      await goTo(path)
      const links = page.locator('[data-tab-scroll-root=settings-navigation] a')
      await links.first().waitFor()
      return links.evaluateAll((all) =>
        all.map((link) => (link as HTMLAnchorElement).href.replace(/^\w+:\/\/[^/]+/, '')),
      )
    },
  }
}

/**
 * Runs inside the page. Resolves when the page at this path is shown, even if it redirects at once. Until then, the previous
 * page stays visible.
 */
function open(path: string): Promise<void> {
  return new Promise((resolve) => {
    const root = document.documentElement
    const check = (changes: MutationRecord[]) => {
      const shown = [...changes.slice(1).map(({ oldValue }) => oldValue), root.dataset['page']]
      if (!shown.some((page) => page === path || page?.startsWith(`${path}?`))) return
      observer.disconnect()
      resolve()
    }
    const observer = new MutationObserver(check)
    observer.observe(root, { attributeFilter: ['data-page'], attributeOldValue: true })
    dispatchEvent(new CustomEvent('quorvel:navigate', { detail: { path } }))
    check([])
  })
}

/** Runs inside the page. Resolves when the page has stopped changing. */
function rest(): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      observer.disconnect()
      resolve()
    }
    let timer = setTimeout(end, 100)
    const observer = new MutationObserver(() => {
      clearTimeout(timer)
      timer = setTimeout(end, 100)
    })
    observer.observe(document.body, { subtree: true, childList: true, characterData: true })
  })
}

/** Runs inside the page. Checks layout, translations and accessibility. */
async function findFaults(): Promise<string[]> {
  const faults: string[] = []
  const { axe: checker, textKeys: keys } = globalThis as unknown as { axe: typeof axe; textKeys: Set<string> }
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim() ?? ''
    if (keys.has(text)) faults.push(`shows the key "${text}" instead of its text`)
  }
  // Boards, tables and charts are allowed to scroll sideways, but only in an element with a matching class.
  const scrollers = document.querySelectorAll('main, main .overflow-y-auto')
  for (const element of [document.documentElement, ...scrollers]) {
    const excess = element.scrollWidth - element.clientWidth
    if (excess > 0) faults.push(`is ${excess} pixels too wide: <${element.localName} class="${element.className}">`)
  }

  // On macOS, a control in an area that drags the window receives no clicks. Where such areas and their exceptions overlap,
  // the last one in the document counts, whatever is on top.
  const areas = [...document.body.querySelectorAll('*')].flatMap((element) => {
    const region = getComputedStyle(element).getPropertyValue('-webkit-app-region')
    return region === 'none' ? [] : [{ region, bounds: element.getBoundingClientRect() }]
  })
  for (const control of document.querySelectorAll('a, button, input, textarea, select, [tabindex="0"]')) {
    const { left, top, width, height } = control.getBoundingClientRect()
    if (!width || !height || !control.checkVisibility({ visibilityProperty: true })) continue
    const [x, y] = [left + width / 2, top + height / 2]
    const area = areas.findLast(
      ({ bounds }) => bounds.left < x && x < bounds.right && bounds.top < y && y < bounds.bottom,
    )
    if (area?.region === 'drag') faults.push(`drags the window instead: ${control.outerHTML.slice(0, 200)}`)
  }

  const { violations } = await checker.run(document, {
    resultTypes: ['violations'],
    // This rule takes the initials in an avatar for text that the button's name lacks.
    rules: { 'label-content-name-mismatch': { enabled: false } },
  })
  // The preview behind an introduction is decorative and has low contrast on purpose.
  const isDecoration = (target: unknown) =>
    typeof target === 'string' && document.querySelector(target)?.closest('[aria-hidden=true]')
  for (const { id, impact, nodes } of violations) {
    if (impact !== 'serious' && impact !== 'critical') continue
    const faulty = nodes.filter(({ target }) => id !== 'color-contrast' || !isDecoration(target[0]))
    for (const { html } of faulty.slice(0, 3)) faults.push(`${id}: ${html.slice(0, 200)}`)
  }
  return faults
}
