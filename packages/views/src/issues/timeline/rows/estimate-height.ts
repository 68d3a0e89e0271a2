import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import { rendersAsPlainText } from '../../../rich-content/renders-as-plain-text.ts'
import { timelineRowContent } from './row-content.ts'

/** In px, as rendered at the standard text size. */
const LINE = 22
const HEADING = 34
const BLOCK_GAP = 10
const CODE_LINE = 20
const FENCE = 12
const TABLE_ROW = 37
/** A text that is too long to be formatted scrolls in a box of its own. */
const PLAIN_TEXT_BODY = 600
const ACTIVITY_LINE = 28
const ACTIVITY_ENTRY = 28
const RESOLVED_BAR = 36
const COLLAPSED_THREAD = 50
/** The border of a thread, and the place to reply. */
const THREAD_FRAME = 70
/** Name and time of a comment, with the gap above. */
const THREAD_ROW = 40
const RUN_BLOCK = 80

/** The reading column holds about so many. */
export const CHARS_PER_LINE = 85

const MAX_CACHED = 5000
const cache = new Map<string, number>()

function measure(markdown: string, charsPerLine: number): number {
  let [height, isInFence, isNewBlock] = [0, false, true]
  for (const line of markdown.split('\n')) {
    const text = line.trim()
    if (/^(?:```|~~~)/.test(text)) {
      isInFence = !isInFence
      height += FENCE
    } else if (isInFence) height += CODE_LINE
    else if (text === '') isNewBlock = true
    else {
      if (isNewBlock) height += BLOCK_GAP
      isNewBlock = false
      if (text.startsWith('|')) height += /^\|?[\s:|-]+$/.test(text) ? 0 : TABLE_ROW
      else if (text.startsWith('#')) height += HEADING
      else height += LINE * Math.max(1, Math.ceil(line.length / charsPerLine))
    }
  }
  return height
}

/** About how high a text will be, without rendering it. */
export function estimateMarkdownHeight(markdown: string, charsPerLine = CHARS_PER_LINE): number {
  if (rendersAsPlainText(markdown)) return PLAIN_TEXT_BODY
  const key = `${charsPerLine}:${markdown}`
  const held = cache.get(key)
  if (held !== undefined) return held
  const height = measure(markdown, charsPerLine)
  cache.set(key, height)
  const [oldest] = cache.keys()
  if (cache.size > MAX_CACHED && oldest !== undefined) cache.delete(oldest)
  return height
}

/** About how high a comment will be within its thread. */
export const estimateComment = (markdown: string): number => THREAD_ROW + estimateMarkdownHeight(markdown)

type RowContentArguments = Parameters<typeof timelineRowContent>

/** About how high each row of a timeline will be. `activityLines` says how many entries a group of activities shows. */
export const estimateTimelineItemHeights = (
  items: readonly TimelineItem[],
  threadReplies: RowContentArguments[1],
  commentRuns: RowContentArguments[2],
  folds: RowContentArguments[3],
  activityLines: (item: TimelineItem) => number,
): number[] =>
  items.map((item) => {
    const content = timelineRowContent(item, threadReplies, commentRuns, folds)
    switch (content.shape) {
      case 'activity':
        return ACTIVITY_LINE + ACTIVITY_ENTRY * activityLines(item)
      case 'resolved-bar':
        return RESOLVED_BAR
      case 'collapsed-thread':
        return COLLAPSED_THREAD
      case 'thread':
        return content.bodies.reduce((sum, { markdown }) => sum + estimateComment(markdown), THREAD_FRAME)
      case 'run':
        return content.bodies.reduce((sum, { markdown }) => sum + estimateMarkdownHeight(markdown), RUN_BLOCK)
    }
  })
