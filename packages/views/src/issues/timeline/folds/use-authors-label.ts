import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { distinctAuthors } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'

const MAX_NAMED_AUTHORS = 3

/** Who has written these comments, in a few words. */
export function useAuthorsLabel(entries: readonly TimelineEntry[]): string {
  const { t } = useT('issues')
  const locale = useLocale()
  const { getActorName } = useActorName()
  const names = distinctAuthors(entries).map(
    (entry) => entry.actor_name ?? getActorName(entry.actor_type, entry.actor_id),
  )
  const named = names.slice(0, MAX_NAMED_AUTHORS)
  const count = names.length - named.length
  const joined = new Intl.ListFormat(locale, { type: 'unit' }).format(named)
  return count > 0 ? t(($) => $.comment.resolve.bar_authors_more, { names: joined, count }) : joined
}
