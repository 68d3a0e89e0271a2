import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { rendersAsPlainText } from '../../../rich-content/renders-as-plain-text.ts'

const LETTERS_A_LINE = 85
const LINE_PX = 22
/** Name and time. */
const HEAD_PX = 24
const GAP_PX = 16
/** A text that is too long to be formatted scrolls in a box of its own. */
const PLAIN_TEXT_PX = 600

/** About how high a comment is, without drawing it. What it holds beside words shows when it comes near. */
export function estimateComment({ content = '', reactions = [] }: TimelineEntry): number {
  if (rendersAsPlainText(content)) return HEAD_PX + PLAIN_TEXT_PX
  let lines = 0
  for (const line of content.split('\n'))
    lines += Math.max(line === '' ? 0.4 : 1, Math.ceil(line.length / LETTERS_A_LINE))
  return HEAD_PX + lines * LINE_PX + (reactions.length > 0 ? 32 : 0)
}

export function estimateItem(item: TimelineItem, replies: readonly TimelineEntry[]): number {
  switch (item.kind) {
    case 'activity-group':
      return item.entries.length * 28
    case 'resolved-bar':
      return 36
    case 'run':
      return 54
    default:
      return [item.entry, ...replies].reduce((sum, entry) => sum + estimateComment(entry) + GAP_PX, 14)
  }
}
