import type { GitHubRepository } from '@quorvel/core/api/endpoints/source-control.ts'
import { mergeEdit } from '@quorvel/core/drafts/merge-edit.ts'
import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import { repositoryIdentity } from '@quorvel/core/source-control/repository-identity.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'

export type RepositoryEntry = NonNullable<Workspace['repos']>[number]

export interface RepositoryDraft {
  /** The repository that is being edited, as it was when that began. Undefined for a new one. */
  editing: RepositoryEntry | undefined
  url: string
  description: string
}

export const descriptionOf = ({ description }: RepositoryEntry): string =>
  typeof description === 'string' ? description : ''

const entryOf = (url: string, description: string | undefined): RepositoryEntry => {
  const text = description?.trim()
  return text ? { url, description: text } : { url }
}

/** Whether another entry is the same repository, even with a different form of address. */
export function repeatsAnotherEntry(repos: readonly RepositoryEntry[], { editing, url }: RepositoryDraft): boolean {
  const identity = repositoryIdentity(url)
  return (
    identity !== undefined &&
    repos.some((repo) => repo.url !== editing?.url && repositoryIdentity(repo.url) === identity)
  )
}

/** Adds or changes a repository. What somebody else has changed meanwhile stays, unless the draft changes it too. */
export function withDraft(repos: readonly RepositoryEntry[], { editing, url, description }: RepositoryDraft) {
  const entry = entryOf(url.trim(), description)
  const base = editing && entryOf(editing.url, descriptionOf(editing))
  if (isSameValue(base, entry)) return [...repos]
  if (!base || !repos.some((repo) => repo.url === base.url)) return [...repos, entry]
  return repos.map((repo) => (repo.url === base.url ? mergeEdit(base, entry, repo) : repo))
}

/** New entries for the selected repositories, without duplicates and archived ones. */
export function importedEntries(
  repos: readonly RepositoryEntry[],
  selected: readonly GitHubRepository[],
): RepositoryEntry[] {
  const known = new Set(repos.map(({ url }) => repositoryIdentity(url)))
  return selected.flatMap(({ clone_url, description, archived }) => {
    const identity = repositoryIdentity(clone_url)
    if (archived || !identity || known.has(identity)) return []
    known.add(identity)
    return [entryOf(clone_url, description)]
  })
}
