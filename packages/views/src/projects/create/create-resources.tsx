/*
 * Renders the part of the form that attaches code to a new project: either a list of repositories
 * with a branch for each, or one local folder. The selection lives in the `code` object, which the
 * form creates and passes down, and the components here report changes through its functions. They
 * keep just short-lived state of their own, such as whether a popup is open and the branch text
 * being edited. That text reaches `code` when its popup closes, not on each key.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { FolderOpen, GitBranch, Plus, X } from 'lucide-react'
import { useState } from 'react'
import { isDesktopShell } from '../../platform/local-directory.ts'
import { githubRefHasError, GithubRefField } from '../fields/github-ref-field.tsx'
import { githubShortLabel } from '../fields/github-short-label.ts'
import { LocalDirectoryModeOptions } from '../fields/local-directory-mode-options.tsx'
import { RepoUrlText } from '../fields/repo-url-text.tsx'
import { RepositoryIcon } from '../fields/repository-icon.tsx'
import { useWorkspaceRepos } from '../fields/use-workspace-repos.ts'
import { AddRepositoryPanel } from '../resources/add-repository-panel.tsx'
import type { CreateResources } from './use-create-resources.ts'

/** Selects the repositories or the local folder for a new project. */
export function CreateResourcesField({ code }: { code: CreateResources }) {
  const { t } = useT('modals')
  const label = t(($) => $.create_project.code)
  // Just the field of the selected source is mounted. Switching therefore discards the local state
  // of the other one, such as an open popup, while the selection itself is held by `code`.
  return (
    <section aria-label={label} className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="text-label">{label}</h3>
        <Segmented
          label={label}
          value={code.source}
          onChange={code.setSource}
          options={[
            { value: 'repos', label: t(($) => $.create_project.source_repos) },
            { value: 'local', label: t(($) => $.create_project.source_local) },
          ]}
        />
      </div>
      {code.source === 'repos' ? <Repositories code={code} /> : <FolderField code={code} />}
    </section>
  )
}

/**
 * Shared by the repository rows and the folder row, so that both sources look the same.
 */
const rowClass =
  'flex min-h-10 items-center gap-2.5 rounded-md border border-border py-1 pr-1.5 pl-3 text-label font-normal'

/**
 * Lists the chosen repositories above the button that adds more. The URL identifies a repository:
 * it is the React key, the key into `code.branches` and the argument for removing, so `code.urls`
 * must not contain duplicates. A URL without an entry in `branches` gets an empty branch, which
 * the row shows as the default label.
 */
function Repositories({ code }: { code: CreateResources }) {
  const { t } = useT('modals')
  const workspaceRepos = useWorkspaceRepos()
  // Controlled here, because attaching an address has to close the popup from code.
  const [isOpen, setOpen] = useState(false)
  return (
    <div className="flex flex-col items-start gap-1.5">
      {code.urls.length > 0 && (
        <ul className="flex w-full flex-col gap-1.5">
          {code.urls.map((url) => (
            <li key={url} className={rowClass}>
              <RepositoryIcon url={url} className="flex-none text-muted-foreground" />
              <RepoUrlText url={url} className="flex-1" />
              <BranchButton
                url={url}
                branch={code.branches[url] ?? ''}
                onChange={(text) => code.setBranch(url, text)}
              />
              <IconButton
                label={t(($) => $.create_project.remove_repo, { name: githubShortLabel(url) })}
                onClick={() => code.toggleRepo(url)}
              >
                <X />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger render={<Button variant="outline" size="sm" />}>
          <Plus />
          {t(($) => $.create_project.add_repo)}
        </PopoverTrigger>
        <PopoverContent align="start" className="w-80">
          <AddRepositoryPanel
            workspaceRepos={workspaceRepos}
            attachedUrls={code.urls}
            onToggle={code.toggleRepo}
            onAttach={(url, branch) => {
              // Attaching an address closes the popup, while toggling a repository leaves it open,
              // so that several can be selected in a row.
              code.addRepo(url, branch)
              setOpen(false)
            }}
          />
        </PopoverContent>
      </Popover>
    </div>
  )
}

interface BranchButtonProps {
  url: string
  branch: string
  onChange: (branch: string) => void
}

/**
 * Shows a repository's branch and edits it in a popup. For example, if the branch is `next` and
 * `main` is typed, the button keeps showing `next` until the popup closes, and then `onChange`
 * receives `main`.
 */
function BranchButton({ url, branch, onChange }: BranchButtonProps) {
  const { t } = useT('modals')
  const { t: ofProjects } = useT('projects')
  const [isOpen, setOpen] = useState(false)
  // The initial value counts for the first render only. Later changes of `branch` reach the draft
  // when the popup opens.
  const [draft, setDraft] = useState(branch)
  // Every way of closing must go through this function, because it is what saves the draft. That
  // is why the field's submit calls it with `false` instead of calling `setOpen`.
  const changeOpen = (open: boolean) => {
    // Start from the current branch, which may have changed since the popup was last open.
    if (open) setDraft(branch)
    // Invalid branches are kept too, so that the form can show the error.
    else onChange(draft)
    setOpen(open)
  }
  return (
    <Popover open={isOpen} isChanged={false} onOpenChange={changeOpen}>
      <PopoverTrigger
        aria-label={t(($) => $.create_project.edit_branch, { name: githubShortLabel(url) })}
        className={cn(
          'flex h-6 max-w-40 flex-none items-center gap-1 rounded-xs px-1.5 text-caption hover:bg-accent',
          githubRefHasError(branch) ? 'text-destructive' : 'text-muted-foreground',
        )}
      >
        <GitBranch size={12} className="flex-none" />
        <span className={cn('truncate', branch && 'font-mono')}>
          {branch || ofProjects(($) => $.resources.ref_default_label)}
        </span>
      </PopoverTrigger>
      <PopoverContent align="end" className="w-72">
        <GithubRefField value={draft} onChange={setDraft} onSubmit={() => changeOpen(false)} />
      </PopoverContent>
    </Popover>
  )
}

/**
 * Selects the local folder, or explains why that isn't possible here. The two hints replace the
 * whole field, so the picker can be reached only in the desktop app with a daemon.
 */
function FolderField({ code }: { code: CreateResources }) {
  const { t } = useT('modals')
  const { t: ofProjects } = useT('projects')
  const { folder } = code
  // Checked before the daemon, because in a browser the hint about an offline daemon would point
  // to the wrong cause.
  if (!isDesktopShell())
    return (
      <p className="text-label font-normal text-muted-foreground">
        {ofProjects(($) => $.resources.add_local_desktop_only)}
      </p>
    )
  if (!code.hasDaemon)
    return (
      <p className="text-label font-normal text-muted-foreground">
        {ofProjects(($) => $.resources.local_daemon_offline_hint)}
      </p>
    )
  // Before a folder is picked there is one button. Afterwards the row itself is the button that
  // picks another folder, and it is disabled while picking so that a second picker can't be
  // started from it. An empty label falls back to the path. The mode options appear only with a
  // folder, whereas a picking error is shown in both cases.
  return (
    <div className="flex flex-col gap-2">
      {folder ? (
        <div className={rowClass}>
          <FolderOpen size={16} className="flex-none text-muted-foreground" />
          <button
            type="button"
            disabled={code.isPicking}
            onClick={() => void code.pickFolder()}
            className="min-w-0 flex-1 rounded-xs text-left"
          >
            <span className="block truncate">{folder.label || folder.path}</span>
            <span className="block truncate font-mono text-caption text-muted-foreground">{folder.path}</span>
          </button>
          <IconButton label={t(($) => $.create_project.clear_folder)} onClick={code.clearFolder}>
            <X />
          </IconButton>
        </div>
      ) : (
        <Button
          variant="outline"
          size="sm"
          className="self-start"
          loading={code.isPicking}
          onClick={() => void code.pickFolder()}
        >
          <FolderOpen />
          {t(($) => $.create_project.pick_folder)}
        </Button>
      )}
      {code.pickError && <FieldError>{code.pickError}</FieldError>}
      {folder && (
        <LocalDirectoryModeOptions
          value={code.mode}
          onChange={code.setMode}
          unavailableReason={code.unavailableReason}
        />
      )}
    </div>
  )
}
