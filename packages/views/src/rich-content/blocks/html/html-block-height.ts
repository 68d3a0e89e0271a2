import { isPositive, readCachedSize, writeCachedSize } from '../block-size-cache.ts'

const RUNAWAY_STREAK = 8
const MOST_TURNS = 10
const HEIGHT_CACHE_PREFIX = 'quorvel_html_block_height:'

export interface HtmlBlockHeightState {
  height: number | undefined
  /** The latest increase in height. */
  step: number
  /** The number of consecutive increases by about the same amount. */
  streak: number
  frozen: boolean
  /** How often the page has shrunk after growing. */
  turns: number
}

export const INITIAL_HTML_BLOCK_HEIGHT: HtmlBlockHeightState = {
  height: undefined,
  step: 0,
  streak: 0,
  frozen: false,
  turns: 0,
}

/**
 * Limits a page that is always slightly higher than its frame, which would otherwise grow forever. It stops after
 * several similar increases. A page that grows and shrinks again and again keeps its largest height, because it would move the text
 * below it. That doesn't apply while somebody uses the page.
 */
export function nextHtmlBlockHeight(
  state: HtmlBlockHeightState,
  reported: number,
  isInUse = false,
): HtmlBlockHeightState {
  if (state.frozen || reported === state.height) return state
  if (state.height === undefined || reported < state.height) {
    const turns = isInUse ? 0 : state.turns + (state.step > 0 ? 1 : 0)
    return turns > MOST_TURNS ? state : { ...INITIAL_HTML_BLOCK_HEIGHT, height: reported, turns }
  }
  const step = reported - state.height
  const streak = Math.abs(step - state.step) <= 1 ? state.streak + 1 : 1
  return streak >= RUNAWAY_STREAK ? { ...state, frozen: true } : { ...state, height: reported, step, streak }
}

/** Returns the height that the block had when it was last rendered in this window. */
export function readCachedHeight(html: string): number | undefined {
  const height = readCachedSize(HEIGHT_CACHE_PREFIX, html)
  return isPositive(height) ? height : undefined
}

export const writeCachedHeight = (html: string, height: number): void =>
  writeCachedSize(HEIGHT_CACHE_PREFIX, html, height)
