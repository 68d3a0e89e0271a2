import { spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import type { Display, Rectangle } from 'electron'
import { Emitter } from './events.ts'
import { note, records } from './records.ts'
import { settings } from './settings.ts'

/** Opens a file or URL with the system. In tests it is only recorded. */
function openOutside(target: string): Promise<string> {
  if (settings.doors || settings.headless) return Promise.resolve('')
  return new Promise((resolve) => {
    const program = process.platform === 'darwin' ? 'open' : 'xdg-open'
    const child = spawn(program, [target], { stdio: 'ignore', detached: true })
    child.once('error', (error) => resolve(error.message))
    child.once('spawn', () => {
      child.unref()
      resolve('')
    })
  })
}

export const shell = {
  async openExternal(url: string, _options?: object): Promise<void> {
    records.openedAddresses.push(url)
    const failure = await openOutside(url)
    if (failure) throw new Error(failure)
  },
  async openPath(path: string): Promise<string> {
    records.openedPaths.push(path)
    return existsSync(path) ? openOutside(path) : `There is no ${path}`
  },
  showItemInFolder(path: string): void {
    records.openedPaths.push(path)
  },
  beep(): void {},
}

const image = (content: Buffer) => ({
  isEmpty: () => !content.length,
  toPNG: () => content,
  toDataURL: () => `data:image/png;base64,${content.toString('base64')}`,
  setTemplateImage(): void {},
})
export const nativeImage = {
  createEmpty: () => image(Buffer.alloc(0)),
  createFromPath: (path: string) => image(existsSync(path) ? readFileSync(path) : Buffer.alloc(0)),
  createFromBuffer: (content: Buffer) => image(content),
  createFromDataURL: (address: string) => image(Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')),
}

const displayOf = (workArea: Rectangle, at: number) =>
  ({
    id: at + 1,
    label: `Display ${at + 1}`,
    bounds: workArea,
    workArea,
    size: workArea,
    workAreaSize: workArea,
    scaleFactor: 1,
    rotation: 0,
  }) as unknown as Display

/** The work areas of the real screens. Before these are known: the size of a headless screen. */
let workAreas: Rectangle[] = [{ x: 0, y: 0, width: 1600, height: 1000 }]

export async function readDisplays(run: (code: string) => Promise<unknown>): Promise<void> {
  const areas = await run(`chrome.system.display.getInfo().then((displays) => displays
    .toSorted((one, other) => other.isPrimary - one.isPrimary)
    .map(({ workArea: { left, top, width, height } }) => ({ x: left, y: top, width, height })))`)
  workAreas = areas as Rectangle[]
}

class Screen extends Emitter {
  readonly #areas = () => settings.displays ?? workAreas

  getAllDisplays = (): Display[] => this.#areas().map(displayOf)
  getPrimaryDisplay = (): Display => this.getAllDisplays()[0]!
  getDisplayNearestPoint({ x, y }: { x: number; y: number }): Display {
    const distance = ({ bounds }: Display) =>
      Math.hypot(
        Math.max(bounds.x - x, 0, x - bounds.x - bounds.width),
        Math.max(bounds.y - y, 0, y - bounds.y - bounds.height),
      )
    return this.getAllDisplays().toSorted((one, other) => distance(one) - distance(other))[0]!
  }
  getDisplayMatching = ({ x, y, width, height }: Rectangle): Display =>
    this.getDisplayNearestPoint({ x: x + width / 2, y: y + height / 2 })
  getCursorScreenPoint = () => ({ x: 0, y: 0 })
}
export const screen = new Screen()

class NativeTheme extends Emitter {
  themeSource: 'system' | 'light' | 'dark' = 'system'
  get shouldUseDarkColors(): boolean {
    return this.themeSource === 'dark'
  }
}
export const nativeTheme = new NativeTheme()

/** The platform's own updater. It never finds an update, but tests can emit its events. */
class AutoUpdater extends Emitter {
  setFeedURL = (...values: unknown[]): void => note('autoUpdater.setFeedURL', ...values)
  getFeedURL = (): string => ''
  checkForUpdates = (): void => note('autoUpdater.checkForUpdates')
  quitAndInstall = (): void => note('autoUpdater.quitAndInstall')
}
export const autoUpdater = new AutoUpdater()

export const systemPreferences = Object.assign(new Emitter(), {
  getMediaAccessStatus: () => 'granted',
  askForMediaAccess: () => Promise.resolve(true),
  isTrustedAccessibilityClient: () => false,
})
export const powerMonitor = Object.assign(new Emitter(), { getSystemIdleTime: () => 0, isOnBatteryPower: () => false })
