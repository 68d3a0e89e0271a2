import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import { timelineRowContent } from '../../timeline/rows/row-content.ts'
import { toSearchText } from './search-text.ts'

/** A text of the timeline, searchable while its row is not rendered. */
export interface FindUnit {
  /** The `data-find-unit` attribute of the rendered text. */
  key: string
  itemId: string
  /** The element "comment-<anchorId>" holds the text. */
  anchorId: string
  /** The searchable text in lower case. */
  text: string
}

type RowContentArguments = Parameters<typeof timelineRowContent>

/** Builds the units of a timeline, and caches the search text of each comment until it changes. */
export function createFindUnits() {
  let known = new Map<string, FindUnit & { markdown: string }>()
  return function buildTimelineFindUnits(
    items: readonly TimelineItem[],
    ...[threadReplies, commentRuns, folds]: [RowContentArguments[1], RowContentArguments[2], RowContentArguments[3]]
  ): readonly FindUnit[] {
    const next: typeof known = new Map()
    for (const item of items) {
      const content = timelineRowContent(item, threadReplies, commentRuns, folds)
      if (content.shape !== 'thread' && content.shape !== 'run') continue
      for (const { key, anchorId, markdown } of content.bodies) {
        const held = known.get(key)
        const isSame = held?.markdown === markdown && held.anchorId === anchorId && held.itemId === item.id
        const text = held?.markdown === markdown ? held.text : toSearchText(markdown).toLowerCase()
        next.set(key, isSame ? held : { key, itemId: item.id, anchorId, text, markdown })
      }
    }
    known = next
    return [...next.values()].filter(({ text }) => text.trim() !== '')
  }
}
