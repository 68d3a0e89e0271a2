import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright'
import type { Doors } from '@quorvel/desktop-shell/doors.ts'
import { places } from '../../scripts/places.mjs'
import { stopDaemons } from '../../scripts/practice-daemons.mjs'
import { watchJourney } from './evidence.ts'
import type { Server } from './server.ts'
import { until } from './until.ts'

/**
 * The built application in real windows, driven as a person would:
 *
 *     const application = await startApplication({ server: await startServer() })
 *     const page = await application.window()
 *     const second = await application.nextWindow(() => page.keyboard.press('Control+Shift+N'))
 *     await application.shell.answerMessageBox('Reload')
 *     await application.quit()
 *     const again = await application.startAgain()
 *
 * It ends with its test, and leaves its log and a picture of each window behind when that test fails.
 */
export interface ApplicationOptions {
  /** As an installed application: asks and notes on failures, reads ~/.quorvel/desktop.json. Otherwise a development run. */
  packaged?: boolean
  /** The server to talk to; its token signs a development run in. */
  server?: Pick<Server, 'url' | 'wsUrl' | 'appUrl'> & { token?: string }
  /** Lets the daemon of this machine start by itself. Most journeys have no use for one. */
  daemon?: boolean
  /** The home folder. A fresh one unless given; it also holds the profile. */
  home?: string
  arguments?: string[]
  environment?: Record<string, string>
  /** Preferred languages of the system, the first one first. */
  languages?: string[]
  displays?: Rectangle[]
  /** After how many silent milliseconds a page counts as hung. */
  hangAfter?: number
  /** Another main process than the built one. */
  main?: string
}

/** The doors of the shell, each answering later: `await application.shell.records()`. */
export type Shell = {
  [Door in keyof Doors]: (...values: Parameters<Doors[Door]>) => Promise<Awaited<ReturnType<Doors[Door]>>>
}
type Rectangle = Parameters<Doors['setDisplays']>[0][number]
export type WindowState = ReturnType<Doors['windows']>[number]

let lastHome = 0
const freshHome = () => join(process.env['QUORVEL_STATE'] ?? places.data, `home-${++lastHome}`)

export async function startApplication(options: ApplicationOptions = {}): Promise<Application> {
  const application = new Application({ ...options, home: options.home ?? freshHome() })
  await application.started
  return application
}

/** For a start that is expected to end by itself, such as a second one on the same profile. Gives its exit code. */
export function startAndWait(options: ApplicationOptions & { home: string }): Promise<number> {
  return new Application(options).ended
}

export class Application {
  readonly home: string
  /** Where the application keeps its files. */
  readonly userData: string
  readonly shell: Shell
  /** Resolves when tests can reach the application; its first window may still be loading. */
  readonly started: Promise<void>
  readonly ended: Promise<number>
  /** All that it has written so far. */
  log = ''
  readonly #options: ApplicationOptions & { home: string }
  readonly #process: ChildProcess
  readonly #calls = new Map<number, (answer: { value?: unknown; error?: string }) => void>()
  #lastCall = 0
  #browser: Browser | undefined
  readonly #pages = new Map<string, Page>()
  readonly #crashed = new Set<Page>()

  constructor(options: ApplicationOptions & { home: string }) {
    this.#options = options
    this.home = options.home
    this.userData = join(options.home, 'profile')
    mkdirSync(this.userData, { recursive: true })
    const daemonPreferences = join(this.userData, 'daemon-preferences.json')
    if (!options.daemon && !existsSync(daemonPreferences)) writeFileSync(daemonPreferences, '{"autoStart":false}')
    const main = options.main ?? join(places.build, 'main/index.js')
    if (!existsSync(main)) throw new Error(`There is no ${main}. Run "npm run build" first.`)

    const program = join(places.root, 'standins/desktop-shell/start.mjs')
    const args = [program, main, `--user-data-dir=${this.userData}`, ...(options.arguments ?? [])]
    this.#process = spawn(process.execPath, args, {
      env: environmentOf(options),
      stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    })
    this.#process.stdout?.on('data', (text) => (this.log += text))
    this.#process.stderr?.on('data', (text) => (this.log += text))
    this.#process.on('message', (answer: { id: number; value?: unknown; error?: string }) => {
      this.#calls.get(answer.id)?.(answer)
      this.#calls.delete(answer.id)
    })
    this.ended = new Promise((resolve) => {
      this.#process.once('exit', (code) => {
        for (const answer of this.#calls.values()) answer({ error: 'The application has ended' })
        this.#calls.clear()
        resolve(code ?? 1)
      })
    })
    this.shell = new Proxy({} as Shell, {
      get:
        (_, door) =>
        (...values: unknown[]) =>
          this.#call(String(door), values),
    })
    watchJourney(this)
    this.started = this.#attach()
    this.started.catch(() => {})
  }

  #call(door: string, values: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastCall
      this.#calls.set(id, ({ value, error }) =>
        error === undefined ? resolve(value) : reject(new Error(`${door}: ${error}`)),
      )
      // The door may be shut by now, which the answer below tells.
      this.#process.send({ id, door, values }, (error) => error && this.#calls.get(id)?.({ error: error.message }))
    })
  }

  async #attach(): Promise<void> {
    try {
      const address = await this.shell.devTools()
      this.#pages.clear()
      await this.#browser?.close()
      this.#browser = await chromium.connectOverCDP(address, { noDefaults: true })
    } catch (error) {
      throw new Error(`The application did not start. Its log:\n${this.log}`, { cause: error })
    }
    const context = this.#browser.contexts()[0]
    // With a listener the driver leaves dialogs alone, and the shell answers them.
    context?.on('dialog', () => {})
    // Several windows at once on a busy machine.
    context?.setDefaultTimeout(60_000)
  }

  /** The pages of the open windows, oldest first, each as soon as it shows the application. */
  async windows(): Promise<Page[]> {
    return Promise.all((await this.shell.windows()).map((state) => this.#pageOf(state)))
  }

  /** The page of one window, counted from 0. Waits until there is one. */
  async window(number = 0): Promise<Page> {
    const state = await until(`window ${number + 1}`, async () => (await this.shell.windows())[number])
    return this.#pageOf(state)
  }

  /** The window that opens while `action` runs, or soon after it. */
  async nextWindow(action: () => unknown): Promise<Page> {
    const before = new Set((await this.shell.windows()).map(({ id }) => id))
    await action()
    const state = await until('a new window', async () =>
      (await this.shell.windows()).find(({ id }) => !before.has(id)),
    )
    return this.#pageOf(state)
  }

  async #pageOf({ id }: WindowState): Promise<Page> {
    const state = await until(`the page of window ${id}`, async () => {
      const found = (await this.shell.windows()).find((window) => window.id === id)
      return found?.url && found
    })
    const known = this.#pages.get(state.target)
    if (known && !this.#crashed.has(known)) return known
    // The driver gives a crashed page up for good, even when the application has loaded it anew.
    if (known) await this.#attach()
    return until(`the driver's view of window ${id}`, async () => {
      await this.#findPages()
      return this.#pages.get(state.target)
    })
  }
  async #findPages(): Promise<void> {
    const known = new Set(this.#pages.values())
    const context = this.#browser?.contexts()[0]
    for (const page of context?.pages() ?? []) {
      if (known.has(page)) continue
      const session = await context!.newCDPSession(page)
      const { targetInfo } = await session.send('Target.getTargetInfo')
      await session.detach()
      page.on('crash', () => this.#crashed.add(page))
      this.#pages.set(targetInfo.targetId, page)
    }
  }

  /** What the shell knows of a page's window: its id, place, focus, zoom. */
  async state(page: Page): Promise<WindowState> {
    const state = (await this.shell.windows()).find(({ target }) => this.#pages.get(target) === page)
    if (!state) throw new Error('The window of this page is closed')
    return state
  }
  /** As by the window's own close button: the application may refuse. */
  async close(page: Page): Promise<void> {
    return this.shell.closeWindow((await this.state(page)).id)
  }
  async focus(page: Page): Promise<void> {
    return this.shell.focusWindow((await this.state(page)).id)
  }
  async move(page: Page, bounds: Partial<Rectangle>): Promise<void> {
    return this.shell.moveWindow((await this.state(page)).id, bounds)
  }

  /** As from the menu. Resolves when the process has ended, and fails if something keeps it. */
  async quit(): Promise<number> {
    this.shell.quit().catch(() => {}) // it may end before it answers
    return until('the application to end', () =>
      Promise.race([this.ended, new Promise<undefined>((later) => setTimeout(later, 100))]).then((code) =>
        code === undefined ? undefined : { code },
      ),
    ).then(({ code }) => code)
  }
  get pid(): number {
    return this.#process.pid ?? 0
  }
  /** Like a power cut for the main process: kill -9. */
  async kill(): Promise<void> {
    this.#process.kill('SIGKILL')
    await this.ended
  }
  /** A new start with the same home and profile. Other options than those of this start can be given. */
  startAgain(options: ApplicationOptions = {}): Promise<Application> {
    return startApplication({ ...this.#options, ...options, home: this.home })
  }
  /** Another start while this one runs; it hands its arguments over and ends. */
  startSecond(args: string[] = []): Promise<number> {
    return startAndWait({ ...this.#options, arguments: args })
  }

  /** Puts the log and a picture of each window into a folder. */
  async saveEvidence(folder: string): Promise<void> {
    writeFileSync(join(folder, 'application.log'), this.log)
    const pages = this.#browser?.contexts()[0]?.pages() ?? []
    const pictures = pages.map((page, at) =>
      page.screenshot({ path: join(folder, `window-${at + 1}.png`), timeout: 3000 }),
    )
    await Promise.allSettled(pictures)
  }
  /** Ends it at once, whatever it does. */
  async stop(): Promise<void> {
    if (this.#process.exitCode === null && this.#process.signalCode === null) this.#process.disconnect()
    const late = setTimeout(() => this.#process.kill('SIGKILL'), 5000)
    await this.ended
    clearTimeout(late)
    await stopDaemons(join(this.home, '.quorvel'))
  }
}

function environmentOf({
  home,
  server,
  packaged,
  languages = ['en-US'],
  ...options
}: ApplicationOptions & { home: string }) {
  if (server && packaged) {
    const { url: apiUrl, wsUrl, appUrl } = server
    mkdirSync(join(home, '.quorvel'), { recursive: true })
    writeFileSync(join(home, '.quorvel/desktop.json'), JSON.stringify({ schemaVersion: 1, apiUrl, wsUrl, appUrl }))
  }
  return {
    ...process.env,
    HOME: home,
    XDG_CONFIG_HOME: join(home, '.config'),
    DESKTOP_SHELL_DOORS: '1',
    DESKTOP_SHELL_HEADLESS: process.env['DESKTOP_SHELL_HEADLESS'] ?? '1',
    DESKTOP_SHELL_LANGUAGES: languages.join(','),
    ...(packaged && { DESKTOP_SHELL_PACKAGED: '1' }),
    ...(options.displays && { DESKTOP_SHELL_DISPLAYS: JSON.stringify(options.displays) }),
    ...(options.hangAfter && { DESKTOP_SHELL_HANG_AFTER: String(options.hangAfter) }),
    ...(server && {
      QUORVEL_DEV_API_URL: server.url,
      QUORVEL_DEV_WS_URL: server.wsUrl,
      QUORVEL_DEV_APP_URL: server.appUrl,
      ...(server.token && { QUORVEL_DEV_AUTH_TOKEN: server.token }),
    }),
    ...options.environment,
  }
}
