/*
 * Supplies the texts for ticks and rows: a short visible title and an accessible name that mostly
 * builds on it. A comment is titled by its first line with text, or by its author if it has none.
 * Previews are cached by comment id for the life of the component, and the two functions keep
 * their identity until the description's title, the name lookup or the translation function
 * changes.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useMemo, useState } from 'react'
import type { MinimapItem } from './build-items.ts'
import { clipTitle, commentPreview } from './comment-preview.ts'

export interface MinimapTitles {
  titleOf: (item: MinimapItem) => string
  /** Returns the accessible name of a landmark. */
  labelOf: (item: MinimapItem) => string
}

export function useMinimapTitles(descriptionTitle: string): MinimapTitles {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const [previews] = useState(() => new Map<string, { content: string; title: string | undefined }>())
  return useMemo(() => {
    const authorOf = ({ actor_name, actor_type, actor_id }: TimelineEntry) =>
      actor_name || getActorName(actor_type, actor_id)
    const titleOf = (item: MinimapItem): string => {
      if (item.kind === 'description') return clipTitle(descriptionTitle)
      if (item.kind === 'subIssues') return t(($) => $.detail.sub_issues_label)
      const { id, content = '' } = item.entry
      // Comes before the cache, so a deleted comment does not show the title it had.
      if (isDeletedComment(item.entry)) return t(($) => $.comment.deleted_placeholder)
      // The content is stored with the preview to tell whether it still holds: an edited comment
      // is parsed again, an unchanged one is not.
      const held = previews.get(id)
      const preview = held?.content === content ? held : { content, ...commentPreview(content) }
      previews.set(id, preview)
      return preview.title ?? authorOf(item.entry)
    }
    const labelOf = (item: MinimapItem): string => {
      if (item.kind === 'description') return t(($) => $.detail.description_nav_label)
      const title = titleOf(item)
      if (item.kind === 'reply')
        return t(($) => $.detail.thread_nav_reply_label, { author: authorOf(item.entry), title })
      return item.kind === 'thread' && item.thread.resolved
        ? t(($) => $.detail.thread_nav_resolved_label, { title })
        : title
    }
    return { titleOf, labelOf }
  }, [descriptionTitle, getActorName, previews, t])
}
