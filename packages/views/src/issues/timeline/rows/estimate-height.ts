import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import { rendersAsPlainText } from '../../../rich-content/renders-as-plain-text.ts'
import { timelineRowContent } from './row-content.ts'

/** Heights of the parts of a text in pixels, at the default text size. */
const LINE = 22
const HEADING = 34
const BLOCK_GAP = 10
const CODE_LINE = 20
const FENCE = 12
const TABLE_ROW = 37
/** Very long texts are shown unformatted, in a scrolling box of this height. */
const PLAIN_TEXT_BODY = 600
const ACTIVITY_LINE = 28
const ACTIVITY_ENTRY = 28
const RESOLVED_BAR = 36
const COLLAPSED_THREAD = 50
/** The height of a thread's border and reply box. */
const THREAD_FRAME = 70
/** The height of a comment's header, including the gap above it. */
const THREAD_ROW = 40
const RUN_BLOCK = 80

/** The average number of characters that fit on a line of a comment. */
const CHARS_PER_LINE = 85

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

/** Estimates the height of a text without rendering it. */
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

export const estimateComment = (markdown: string): number => THREAD_ROW + estimateMarkdownHeight(markdown)

type RowContentArguments = Parameters<typeof timelineRowContent>

/** Estimates the height of each row. `activityLines` returns how many entries an activity group shows. */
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
