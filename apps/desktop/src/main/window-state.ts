/*
 * Reads and writes the file of remembered main windows and fits a remembered window to the
 * displays now connected. Loading parses the text field by field and falls back to one empty
 * state, so a damaged file still opens a window. Saving writes the first window at the top level
 * and the others in a list. Placement is a separate, pure step that takes a parsed state and work
 * areas and fills in defaults.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { recordOf } from '@quorvel/core/lib/is-record.ts'
import type { Rectangle } from 'electron'
import { parseWorkspaceSlug } from '../shared/workspace-window.ts'
import { replaceFile } from './replace-file.ts'

/** The saved state of a main window. Position and size are those of the normal window, not maximised or full screen. */
export interface WindowState {
  /**
   * Can be negative, for example on a display left of the primary one.
   */
  x?: number
  y?: number
  width?: number
  height?: number
  isMaximized?: boolean
  isFullScreen?: boolean
  /**
   * Missing for a window without a workspace. Such a window is remembered only if it is the first.
   */
  workspaceSlug?: string
}

export const WINDOW_STATE_FILENAME = 'window-state.json'
export const DEFAULT_WINDOW_WIDTH = 1280
const defaultHeight = 800
export const minimumSize = { width: 900, height: 600 }

/**
 * Halves round up, so 1.5 becomes 2 and -2.5 becomes -2.
 */
const wholeNumber = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? Math.round(value) : undefined
const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined)

/** Parses a saved window. Invalid fields are dropped. */
export function windowStateFromValue(value: unknown): WindowState {
  const { x, y, width, height, isMaximized, isFullScreen, workspaceSlug } = recordOf(value)
  const state: WindowState = {
    x: wholeNumber(x),
    y: wholeNumber(y),
    width: wholeNumber(width),
    height: wholeNumber(height),
    isMaximized: flag(isMaximized),
    isFullScreen: flag(isFullScreen),
    workspaceSlug: parseWorkspaceSlug(workspaceSlug),
  }
  // Removes the undefined keys, so a state holds valid fields only and an unusable value gives an
  // empty object.
  return Object.fromEntries(Object.entries(state).filter(([, field]) => field !== undefined))
}

/** Returns the main windows to open: at least one, and only one per workspace. */
export function parseWindowSession(text: string): [WindowState, ...WindowState[]] {
  let file: unknown
  try {
    file = JSON.parse(text)
  } catch {
    return [{}]
  }
  // The first window is taken even if it is empty or has no workspace, which guarantees at least
  // one.
  const session: [WindowState, ...WindowState[]] = [windowStateFromValue(file)]
  // A list at the top level has no further windows, and the optional access covers a file that
  // contains just null.
  const further = Array.isArray(file) ? [] : (file as { additionalWindows?: unknown } | null)?.additionalWindows
  for (const value of Array.isArray(further) ? further : []) {
    const state = windowStateFromValue(value)
    // Compares with the windows taken so far, including the first, so the earliest window of a
    // workspace wins.
    const isKnown = session.some(({ workspaceSlug }) => workspaceSlug === state.workspaceSlug)
    if (state.workspaceSlug && !isKnown) session.push(state)
  }
  return session
}

/** The first window's fields are at the top level, so that versions that know only one window can read them. */
export function serializeWindowSession([first = {}, ...others]: readonly WindowState[]): string {
  // Parsing would skip further windows without a workspace, so they aren't written either.
  const additionalWindows = others.filter(({ workspaceSlug }) => workspaceSlug).map(inFileOrder)
  return JSON.stringify({ ...inFileOrder(first), ...(additionalWindows.length > 0 && { additionalWindows }) })
}

/**
 * Gives the file a fixed order of fields. Undefined ones disappear in JSON.stringify.
 */
function inFileOrder({ x, y, width, height, isMaximized, isFullScreen, workspaceSlug }: WindowState): WindowState {
  return { x, y, width, height, isMaximized, isFullScreen, workspaceSlug }
}

export const windowStateFilePath = (userDataFolder: string): string => join(userDataFolder, WINDOW_STATE_FILENAME)

/**
 * A missing or unreadable file, as on a first start, gives one window with default settings.
 */
export function loadWindowSession(filePath: string): [WindowState, ...WindowState[]] {
  try {
    return parseWindowSession(readFileSync(filePath, 'utf8'))
  } catch {
    return [{}]
  }
}

export function saveWindowSessionToFile(filePath: string, windows: readonly WindowState[]): void {
  try {
    replaceFile(filePath, serializeWindowSession(windows))
  } catch {
    // Not reported to the user, because only window positions are lost. The next change saves again.
  }
}

export interface WindowPlacement {
  width: number
  height: number
  /**
   * Undefined if the saved rectangle is incomplete or touches no usable display.
   */
  position: { x: number; y: number } | undefined
  isMaximized: boolean
  isFullScreen: boolean
}

export const isUsableWorkArea = (area: Rectangle | undefined): area is Rectangle =>
  area !== undefined && area.width > 0 && area.height > 0

/** Adjusts a saved window to the connected displays. Without a position, the system chooses one. */
export function resolveWindowOptions(
  saved: WindowState,
  displays: readonly Rectangle[],
  primaryWorkArea: Rectangle | undefined,
): WindowPlacement {
  const rectangle = savedRectangle(saved)
  const landing = rectangle && mostCovered(displays.filter(isUsableWorkArea), rectangle)
  // Without a landing display, the primary area or else the first usable one limits the size, but
  // gives no position.
  const clamp = landing ?? [primaryWorkArea, ...displays].find(isUsableWorkArea)
  // The minimum is applied before the display's limit, so the display wins: a saved width of 500
  // becomes 900, then 800 on a display 800 wide. Without a usable display there is no upper limit.
  const width = Math.min(
    Math.max(positive(saved.width) ?? DEFAULT_WINDOW_WIDTH, minimumSize.width),
    clamp?.width ?? Infinity,
  )
  const height = Math.min(
    Math.max(positive(saved.height) ?? defaultHeight, minimumSize.height),
    clamp?.height ?? Infinity,
  )
  // If there is a landing display, the size was limited to it above, so the upper bound for x and
  // y can't fall below the lower one and the whole window fits. On a display from x 1600 to 2800,
  // a window 1000 wide can start between 1600 and 1800.
  return {
    width,
    height,
    position: rectangle &&
      landing && {
        x: within(rectangle.x, landing.x, landing.x + landing.width - width),
        y: within(rectangle.y, landing.y, landing.y + landing.height - height),
      },
    isMaximized: saved.isMaximized === true,
    isFullScreen: saved.isFullScreen === true,
  }
}

/**
 * A zero or negative size counts as missing, so the default replaces it.
 */
const positive = (size: number | undefined) => (size !== undefined && size > 0 ? size : undefined)
const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/**
 * NaN marks a missing field, so one check covers all four. A partial rectangle is of no use for
 * measuring overlap.
 */
function savedRectangle({ x, y, width, height }: WindowState): Rectangle | undefined {
  const area = { x: x ?? NaN, y: y ?? NaN, width: width ?? NaN, height: height ?? NaN }
  return Object.values(area).some(Number.isNaN) || !isUsableWorkArea(area) ? undefined : area
}

function mostCovered(areas: readonly Rectangle[], window: Rectangle): Rectangle | undefined {
  let best: Rectangle | undefined
  let most = 0
  for (const area of areas) {
    const width = Math.min(area.x + area.width, window.x + window.width) - Math.max(area.x, window.x)
    const height = Math.min(area.y + area.height, window.y + window.height) - Math.max(area.y, window.y)
    // Each side is raised to 0 before multiplying. Otherwise a display that is apart in both
    // directions, say by 200 and 50, would count as covering 10,000.
    const covered = Math.max(width, 0) * Math.max(height, 0)
    // The strict comparison lets the earlier display win a tie and leaves the result undefined
    // when nothing overlaps.
    if (covered > most) [best, most] = [area, covered]
  }
  return best
}
