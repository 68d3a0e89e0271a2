import type { IssueSourceContext } from '@quorvel/core/types/source-context.ts'

export interface AuthorLabels {
  unavailable: (name: string) => string
  renamed: (name: string, currentName: string) => string
  archived: string
  deletedAgent: string
  noLongerInWorkspace: string
}

/** Names the author of a captured comment and what has become of them. `fallback` is the captured name. */
export function authorLabel(
  { source_author_state: states = [] }: Pick<IssueSourceContext, 'source_author_state'>,
  type: string | undefined,
  id: string | undefined,
  fallback: string,
  labels: AuthorLabels,
): string {
  const author = states.find((one) => one.type === type && one.id === id)
  if (!author || author.state === 'unavailable') return labels.unavailable(fallback)
  const { current_name: current } = author
  const name = current && current !== fallback ? labels.renamed(fallback, current) : fallback
  switch (author.state) {
    case 'archived':
      return `${name} · ${labels.archived}`
    case 'deleted_agent':
      return `${fallback} · ${labels.deletedAgent}`
    case 'no_longer_in_workspace':
      return `${fallback} · ${labels.noLongerInWorkspace}`
    case 'renamed':
      return name
    default:
      return fallback
  }
}
