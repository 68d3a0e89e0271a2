import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { looksLikeRepoUrl } from '@quorvel/core/projects/project-resources.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { splitGithubUrlRef } from '@quorvel/core/source-control/git-refs.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from '@quorvel/ui/components/input-group.tsx'
import { useIsChanged } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { Link, Plus, Search } from 'lucide-react'
import { useState } from 'react'
import { checklistSearch } from '../../pickers/checklist-search.ts'
import { githubRefHasError, GithubRefField } from '../fields/github-ref-field.tsx'
import { githubShortLabel } from '../fields/github-short-label.ts'
import { RepoUrlText } from '../fields/repo-url-text.tsx'
import { RepositoryIcon } from '../fields/repository-icon.tsx'
import type { WorkspaceRepo } from '../fields/use-workspace-repos.ts'

/**
 * Splits the address of a branch's page on GitHub into the repository's address and the branch. Returns any other
 * address together with the given `branch`.
 */
function splitAddress(address: string, branch: string) {
  const { url, ref = branch } = splitGithubUrlRef(address)
  return { url, branch: ref }
}

interface AddRepositoryPanelProps {
  workspaceRepos: readonly WorkspaceRepo[]
  /** The URLs of the repositories that have already been added. */
  attachedUrls: readonly string[]
  busy?: boolean
  onAttach: (url: string, ref?: string) => void | Promise<void>
  /**
   * Called when a repository of the workspace is selected or deselected. With it, several can be selected. Without it,
   * choosing one calls `onAttach`.
   */
  onToggle?: (url: string) => void
}

/** A search field for the workspace's repositories. Users can also paste the URL of any other repository. */
export function AddRepositoryPanel({
  workspaceRepos,
  attachedUrls,
  busy = false,
  onAttach,
  onToggle,
}: AddRepositoryPanelProps) {
  const { t } = useT('projects')
  const [text, setText] = useState('')
  const [branch, setBranch] = useState('')
  const [isSubmitting, setSubmitting] = useState(false)
  const isAddress = looksLikeRepoUrl(text)
  const url = text.trim()
  const placeholder = t(($) => $.resources.repos_input_placeholder)
  const matches = workspaceRepos.filter((repo) => repo.url.toLowerCase().includes(url.toLowerCase()))
  const choose = onToggle ?? ((chosen: string) => void onAttach(chosen))

  // The same field takes searches and addresses. The popover asks before it discards an address, but not a search.
  useIsChanged(isAddress)

  const show = (next: { url: string; branch: string }) => {
    setText(next.url)
    setBranch(next.branch)
  }
  const type = (next: string) => {
    // An address typed by hand is split only when the field loses the focus, because the name of the branch is
    // incomplete until then.
    const isPasted = next.length > text.length + 1
    // A new project keeps the branch while its address is corrected.
    const kept = onToggle && looksLikeRepoUrl(next) ? branch : ''
    show(isPasted && looksLikeRepoUrl(next) ? splitAddress(next, kept) : { url: next, branch: kept })
  }
  const submit = async () => {
    const added = splitAddress(text, branch)
    if (!isAddress || added.url === '' || githubRefHasError(added.branch) || isSubmitting) return
    setSubmitting(true)
    try {
      await onAttach(added.url, added.branch.trim() || undefined)
    } finally {
      setSubmitting(false)
    }
  }
  return (
    <div className="flex flex-col gap-3">
      <InputGroup>
        <InputGroupAddon>{isAddress ? <Link size={16} /> : <Search size={16} />}</InputGroupAddon>
        <InputGroupInput
          value={text}
          readOnly={isSubmitting}
          onChange={(event) => type(event.target.value)}
          onBlur={() => isAddress && show(splitAddress(text, branch))}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
            event.preventDefault()
            void submit()
          }}
          {...(!isAddress &&
            checklistSearch(matches, (match) => !busy && !attachedUrls.includes(match.url) && choose(match.url)))}
          spellCheck={false}
          aria-label={placeholder}
          placeholder={placeholder}
        />
      </InputGroup>
      {isAddress ? (
        <>
          <GithubRefField
            id="attach-repo-ref"
            value={branch}
            readOnly={isSubmitting}
            onChange={setBranch}
            onSubmit={() => void submit()}
          />
          <Button
            className="w-full"
            loading={isSubmitting}
            disabled={busy || githubRefHasError(branch)}
            onClick={() => void submit()}
          >
            <Plus />
            <span className="truncate">{t(($) => $.resources.repos_add_url, { repo: githubShortLabel(url) })}</span>
          </Button>
        </>
      ) : (
        workspaceRepos.length > 0 && (
          <RepositoryList
            repos={matches}
            attachedUrls={attachedUrls}
            busy={busy}
            canRemove={onToggle !== undefined}
            onChoose={choose}
          />
        )
      )}
    </div>
  )
}

interface RepositoryListProps extends Pick<AddRepositoryPanelProps, 'attachedUrls' | 'busy'> {
  repos: readonly WorkspaceRepo[]
  canRemove: boolean
  onChoose: (url: string) => void
}

function RepositoryList({ repos, attachedUrls, busy, canRemove, onChoose }: RepositoryListProps) {
  const { t } = useT('projects')
  if (repos.length === 0)
    return <p className="text-label font-normal text-muted-foreground">{t(($) => $.resources.repos_search_empty)}</p>
  return (
    <ul className="-mx-1 max-h-56 overflow-y-auto">
      {repos.map(({ url, description }) => {
        const isAttached = attachedUrls.includes(url)
        const isUnavailable = busy || (isAttached && !canRemove)
        return (
          <li key={url}>
            <button
              type="button"
              aria-disabled={isUnavailable || undefined}
              aria-pressed={canRemove ? isAttached : undefined}
              onClick={() => !isUnavailable && onChoose(url)}
              className={cn(
                menuRow,
                'w-full text-left not-aria-disabled:hover:bg-accent aria-disabled:text-muted-foreground',
              )}
            >
              <RepositoryIcon url={url} className="flex-none text-muted-foreground" />
              <RepoUrlText url={url} description={description} className="flex-1" />
              {isAttached && (
                <span className="flex-none text-caption text-faint-foreground">
                  {t(($) => $.resources.attached_badge)}
                </span>
              )}
            </button>
          </li>
        )
      })}
    </ul>
  )
}
