import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import type { Rectangle } from 'electron'

const { env } = process

function nearestManifest(folder: string): { folder: string; name: string; version: string } {
  for (let at = folder; ; at = dirname(at)) {
    const file = join(at, 'package.json')
    if (existsSync(file)) {
      const {
        productName,
        name = '',
        version = '0.0.0',
      } = JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>
      return { folder: at, name: productName ?? name, version }
    }
    if (at === dirname(at)) return { folder, name: 'application', version: '0.0.0' }
  }
}

/** The settings of this run. Tests change some of them while the application runs. */
export const settings = {
  ...nearestManifest(dirname(process.argv[1] ?? process.cwd())),
  /**
   * The value of `app.getAppPath()`. For an application that is started by its file, that is the file's folder,
   * not that of package.json.
   */
  folder: dirname(process.argv[1] ?? process.cwd()),
  packaged: env['DESKTOP_SHELL_PACKAGED'] === '1',
  headless:
    env['DESKTOP_SHELL_HEADLESS'] === '1' ||
    (process.platform === 'linux' && !env['DISPLAY'] && !env['WAYLAND_DISPLAY']),
  /** Whether the system refuses all notifications, as macOS does for an unsigned application. */
  refusesNotifications: false,
  keyring: keyringOf(env['DESKTOP_SHELL_KEYRING'] ?? ''),
  languages: (env['DESKTOP_SHELL_LANGUAGES'] ?? systemLanguage()).split(',').filter(Boolean),
  /** The screens to simulate. If unset, the real ones are used. */
  displays: env['DESKTOP_SHELL_DISPLAYS'] ? (JSON.parse(env['DESKTOP_SHELL_DISPLAYS']) as Rectangle[]) : undefined,
  /** How many milliseconds a page may not respond before its window counts as unresponsive. */
  hangAfter: Number(env['DESKTOP_SHELL_HANG_AFTER'] ?? 5000),
  switches: (env['DESKTOP_SHELL_SWITCHES'] ?? '').split(' ').filter(Boolean),
  /** Where to save a screenshot of the first window once it has finished loading. */
  screenshot: env['QUORVEL_SCREENSHOT'],
  /** Local servers that replace other hosts, such as "quorvel.example=http://127.0.0.1:4000,…". */
  hosts: new Map(
    (env['DESKTOP_SHELL_HOSTS'] ?? '')
      .split(',')
      .filter(Boolean)
      .map((entry) => entry.split('=', 2) as [string, string]),
  ),
  /** The value of `process.resourcesPath`. An installed application has its update feed there. */
  resources: env['DESKTOP_SHELL_RESOURCES'] ?? dirname(process.argv[1] ?? process.cwd()),
  /** Whether tests can call the functions in `doors` through the parent process. */
  doors: env['DESKTOP_SHELL_DOORS'] === '1',
}

/** Parses the keyring's state, and how many milliseconds the person needs to unlock it. */
function keyringOf(text: string): { kind: 'open' | 'refused' | 'none'; delay: number } {
  if (text === 'none' || text === 'refused') return { kind: text, delay: 0 }
  return { kind: 'open', delay: Number(text) }
}

function systemLanguage(): string {
  const value = (env['LC_ALL'] || env['LC_MESSAGES'] || env['LANG'] || '').split('.')[0]!.replace('_', '-')
  return !value || value === 'C' || value === 'POSIX' ? 'en-US' : value
}

/**
 * Whether the user can close windows with their own button. Tests close them through `doors`, and may reload pages
 * at any time.
 */
export const hasCloseButton = (): boolean => !settings.headless && !settings.doors

export const home = (): string => env['HOME'] ?? homedir()

/** Finds an installed Chromium-based browser by its usual names. */
export function findBrowser(): string {
  // Debian's start script is slow and adds switches of its own.
  const debian = '/usr/lib/chromium/chromium'
  const chosen = env['CHROMIUM']
  if (chosen && !(chosen === '/usr/bin/chromium' && existsSync(debian))) return chosen
  const fixed = [
    debian,
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ]
  const onPath = ['chromium', 'chromium-browser', 'google-chrome'].flatMap((name) =>
    (env['PATH'] ?? '').split(delimiter).map((folder) => join(folder, name)),
  )
  const found = [...fixed, ...onPath].find((path) => existsSync(path))
  if (!found) throw new Error('No Chromium found. Install it, or name its program in the variable CHROMIUM.')
  return found
}
