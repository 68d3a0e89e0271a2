import { hashSource } from '../hash-source.ts'

const RUNAWAY_STREAK = 8
const HEIGHT_CACHE_PREFIX = 'quorvel_html_block_height:'

export interface HtmlBlockHeightState {
  height: number | undefined
  /** By how much it grew last. */
  step: number
  /** How many times in a row it grew by about as much. */
  streak: number
  frozen: boolean
}

export const INITIAL_HTML_BLOCK_HEIGHT: HtmlBlockHeightState = { height: undefined, step: 0, streak: 0, frozen: false }

/** A page that is always a little higher than its frame would grow for ever. It is stopped after some steps of the same size. */
export function nextHtmlBlockHeight(state: HtmlBlockHeightState, reported: number): HtmlBlockHeightState {
  if (state.frozen || reported === state.height) return state
  if (state.height === undefined || reported < state.height) return { ...INITIAL_HTML_BLOCK_HEIGHT, height: reported }
  const step = reported - state.height
  const streak = Math.abs(step - state.step) <= 1 ? state.streak + 1 : 1
  return streak >= RUNAWAY_STREAK ? { ...state, frozen: true } : { height: reported, step, streak, frozen: false }
}

/** The height that a block's page had last in this window, so that the text below keeps its place when the block is drawn again. */
export function readCachedHeight(html: string): number | undefined {
  try {
    const height = Number(sessionStorage.getItem(HEIGHT_CACHE_PREFIX + hashSource(html)))
    return Number.isFinite(height) && height > 0 ? height : undefined
  } catch {
    return undefined
  }
}

export function writeCachedHeight(html: string, height: number): void {
  try {
    sessionStorage.setItem(HEIGHT_CACHE_PREFIX + hashSource(html), String(height))
  } catch {
    // Full or refused: the block only jumps a little more.
  }
}
