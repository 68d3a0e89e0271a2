import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import { rendersAsPlainText } from '../../../rich-content/renders-as-plain-text.ts'
import type { TimelineRowContent } from './row-content.ts'

const LETTERS_A_LINE = 85
const LINE_PX = 22
/** Name and time. */
const HEAD_PX = 24
const GAP_PX = 16
/** A text that is too long to be formatted scrolls in a box of its own. */
const PLAIN_TEXT_PX = 600
/** The border of a thread, and the place to reply. */
const CARD_PX = 70

/** About how high a comment is, without rendering it. */
export function estimateComment(content: string): number {
  if (rendersAsPlainText(content)) return HEAD_PX + PLAIN_TEXT_PX
  let lines = 0
  for (const line of content.split('\n'))
    lines += Math.max(line === '' ? 0.4 : 1, Math.ceil(line.length / LETTERS_A_LINE))
  return HEAD_PX + lines * LINE_PX
}

export function estimateItem(item: TimelineItem, content: TimelineRowContent): number {
  switch (content.shape) {
    case 'activity':
      return item.kind === 'activity-group' ? (item.entries.length + 1) * 28 : 28
    case 'thread':
      return content.bodies.reduce((sum, { markdown }) => sum + estimateComment(markdown) + GAP_PX, CARD_PX)
    case 'run':
      return 80
    default:
      return 36
  }
}
