import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { distinctAuthors } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'

const MAX_NAMED_AUTHORS = 3

/** Names the authors of folded comments, the first ones in full. */
export function useAuthorsLabel(entries: readonly TimelineEntry[]): string {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const names = distinctAuthors(entries).map(
    (entry) => entry.actor_name ?? getActorName(entry.actor_type, entry.actor_id),
  )
  const named = names.slice(0, MAX_NAMED_AUTHORS)
  const count = names.length - named.length
  const joined = named.join(', ')
  return count > 0 ? t(($) => $.comment.resolve.bar_authors_more, { names: joined, count }) : joined
}
