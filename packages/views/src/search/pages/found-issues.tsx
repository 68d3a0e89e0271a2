/*
 * Searches for issues on the server and hands the picked one to the page that embeds the list.
 * Results can lag behind the typed text. While they are stale, the rows stay visible but disabled.
 */
import type { IssueSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useServerSearch } from '../root/server-search.ts'
import { usePalette } from '../shell/palette-context.ts'
import { LoadingRow, PaletteGroup, PaletteNote } from '../shell/palette-list.tsx'
import { IssueResultRow } from '../shell/result-rows.tsx'

interface FoundIssuesProps {
  query: string
  excludeIds?: ReadonlySet<string>
  /** Called after the palette has closed. */
  onPick: (issue: IssueSearchResult) => void
}

/**
 * Shared by all renders, so the default keeps the same identity.
 */
const nobody: ReadonlySet<string> = new Set()

/** Lists the issues that match an identifier or words, for the user to choose one. */
export function FoundIssues({ query, excludeIds = nobody, onPick }: FoundIssuesProps) {
  const { t } = useT('search')
  const { close } = usePalette()
  const { results, isLoading, stale } = useServerSearch(query, { projects: false })
  if (query.trim() === '') return <PaletteNote>{t(($) => $.empty.type_to_find_issue)}</PaletteNote>

  // Filtering follows the search, so a sole match that is excluded ends as "no results".
  const issues = results.issues.filter(({ id }) => !excludeIds.has(id))
  // An empty stale result says nothing about the new text yet.
  if (issues.length === 0)
    return isLoading || stale ? <LoadingRow /> : <PaletteNote>{t(($) => $.empty.no_results)}</PaletteNote>
  return (
    <PaletteGroup heading={t(($) => $.groups.issues)}>
      {issues.map((issue) => (
        <IssueResultRow
          key={issue.id}
          issue={issue}
          query={results.query}
          disabled={stale}
          onSelect={() => {
            // Close first, because `onPick` may open a dialog.
            close()
            onPick(issue)
          }}
        />
      ))}
    </PaletteGroup>
  )
}
