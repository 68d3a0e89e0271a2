import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright'
import type { Doors } from '@quorvel/desktop-shell/doors.ts'
import { places } from '../../scripts/places.mjs'
import { stopDaemons } from '../../scripts/practice-daemons.mjs'
import { watchJourney } from './evidence.ts'
import { until, waitLimit } from './until.ts'

/**
 * The built application in real windows, controlled like by a user:
 *
 *     const application = await startApplication({ server: await startServer() })
 *     const page = await application.window()
 *     const second = await application.nextWindow(() => page.keyboard.press('Control+Shift+N'))
 *     await application.shell.answerMessageBox('Reload')
 *     await application.quit()
 *     const again = await application.startAgain()
 *
 * It stops when its test ends. If the test fails, its log and a screenshot of each window are saved.
 */
export interface ApplicationOptions {
  /** Runs like an installed application: reads ~/.quorvel/desktop.json, and handles crashes with prompts and records. */
  packaged?: boolean
  /** The server to connect to. With a token, a development run is signed in automatically. */
  server?: { url: string; wsUrl: string; token?: string }
  /** Starts this machine's daemon automatically. Most journeys don't need it. */
  daemon?: boolean
  /** The home folder, which also contains the profile. By default a new one. */
  home?: string
  arguments?: string[]
  environment?: Record<string, string>
  /** The system's preferred languages, most preferred first. */
  languages?: string[]
  displays?: Rectangle[]
  /** The number of milliseconds without a response after which a page counts as hung. */
  hangAfter?: number
  /** Replaces the built main process. */
  main?: string
}

/** The functions in the stand-in's `doors`, which return promises here: `await application.shell.records()`. */
export type Shell = {
  [Door in keyof Doors]: (...values: Parameters<Doors[Door]>) => Promise<Awaited<ReturnType<Doors[Door]>>>
}
type Rectangle = Parameters<Doors['setDisplays']>[0][number]
export type WindowState = ReturnType<Doors['windows']>[number]

let lastHome = 0
export const freshHome = (): string => join(places.data, `home-${++lastHome}`)

export async function startApplication(options: ApplicationOptions = {}): Promise<Application> {
  const application = new Application({ ...options, home: options.home ?? freshHome() })
  await application.started
  return application
}

/** Starts a process that should end by itself, such as a second instance with the same profile. Returns its exit code. */
function startAndWait(options: ApplicationOptions & { home: string }): Promise<number> {
  return new Application(options).ended
}

export class Application {
  readonly home: string
  /** The application's user-data folder. */
  readonly userData: string
  readonly shell: Shell
  /** Resolves when tests can control the application. Its first window may still be loading. */
  readonly started: Promise<void>
  readonly ended: Promise<number>
  /** Everything that the application has printed so far. */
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
      // The process may have ended. The pending call then fails with this error.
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
    // An empty listener stops Playwright from dismissing dialogs, so that the shell can handle them.
    context?.on('dialog', () => {})
    context?.setDefaultTimeout(waitLimit)
  }

  /** Returns the pages of the open windows, oldest first. Waits until each one shows the application. */
  async windows(): Promise<Page[]> {
    return Promise.all((await this.shell.windows()).map((state) => this.#pageOf(state)))
  }

  /** Returns the page of a window by index. Waits until it exists. */
  async window(number = 0): Promise<Page> {
    const state = await until(`window ${number + 1}`, async () => (await this.shell.windows())[number])
    return this.#pageOf(state)
  }

  /** Returns the page of the window that opens during or soon after `action`. */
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
    // Playwright doesn't recover a crashed page, even if the application has reloaded it. So this connects again.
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
      // The application only reloads pages by script. A reload by the browser would look to the page like closing its window.
      page.reload = async () => {
        await Promise.all([page.waitForEvent('load'), page.evaluate(() => void setTimeout(() => location.reload()))])
        return null
      }
      this.#pages.set(targetInfo.targetId, page)
    }
  }

  /** Returns the shell's state of the page's window: id, bounds, focus, zoom. */
  async state(page: Page): Promise<WindowState> {
    const state = (await this.shell.windows()).find(({ target }) => this.#pages.get(target) === page)
    if (!state) throw new Error('The window of this page is closed')
    return state
  }
  /** Clicks the window's close button. The application may prevent closing. */
  async close(page: Page): Promise<void> {
    return this.shell.closeWindow((await this.state(page)).id)
  }
  async focus(page: Page): Promise<void> {
    return this.shell.focusWindow((await this.state(page)).id)
  }
  async move(page: Page, bounds: Partial<Rectangle>): Promise<void> {
    return this.shell.moveWindow((await this.state(page)).id, bounds)
  }

  /** Quits as from the menu. Resolves when the process has ended, and throws if it doesn't. */
  async quit(): Promise<number> {
    this.shell.quit().catch(() => {}) // the process may end before it responds
    return until('the application to end', () =>
      Promise.race([this.ended, new Promise<undefined>((later) => setTimeout(later, 100))]).then((code) =>
        code === undefined ? undefined : { code },
      ),
    ).then(({ code }) => code)
  }
  get pid(): number {
    return this.#process.pid ?? 0
  }
  /** Kills the main process without giving it time to save anything. */
  async kill(): Promise<void> {
    this.#process.kill('SIGKILL')
    await this.ended
  }
  /** Kills all processes at once, as a power cut does. */
  async cutPower(): Promise<void> {
    const processes = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' })
      .trim()
      .split('\n')
      .map((line) => line.trim().split(/\s+/).map(Number))
    const killed = [this.pid]
    // Appends to the list while it is read, to find the children of children.
    for (const parent of killed) killed.push(...processes.flatMap(([id, of]) => (of === parent ? [id!] : [])))
    for (const id of killed) process.kill(id, 'SIGKILL')
    await this.ended
  }
  /** Starts again with the same home folder and profile. Options can replace those of this start. */
  startAgain(options: ApplicationOptions = {}): Promise<Application> {
    return startApplication({ ...this.#options, ...options, home: this.home })
  }
  /** Starts a second instance while this one runs. It passes its arguments on and exits. */
  startSecond(args: string[] = []): Promise<number> {
    return startAndWait({ ...this.#options, arguments: args })
  }

  /** Saves the log and a screenshot of each window in a folder. */
  async saveEvidence(folder: string): Promise<void> {
    writeFileSync(join(folder, 'application.log'), this.log)
    const pages = this.#browser?.contexts()[0]?.pages() ?? []
    const pictures = pages.map((page, at) =>
      page.screenshot({ path: join(folder, `window-${at + 1}.png`), timeout: 3000 }),
    )
    await Promise.allSettled(pictures)
  }
  /** Stops the application at once, whatever it is doing. */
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
    const { url: apiUrl, wsUrl } = server
    mkdirSync(join(home, '.quorvel'), { recursive: true })
    writeFileSync(
      join(home, '.quorvel/desktop.json'),
      JSON.stringify({ schemaVersion: 1, apiUrl, wsUrl, appUrl: apiUrl }),
    )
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
      QUORVEL_DEV_APP_URL: server.url,
      ...(server.token && { QUORVEL_DEV_AUTH_TOKEN: server.token }),
    }),
    ...options.environment,
  }
}
