/*
 * Draws the rows of the resource list: one kind for repositories, one for local folders and one
 * for types it doesn't know. All of them fill the slots of `ResourceRow`, which owns the layout.
 * The first two put copying and removal into `ResourceRowMenu`, while the last has a plain button,
 * and both ways of removing go through `useRemoveResource`. A read-only row leaves its menu slot
 * empty and shows its chip, if it has one, as plain text.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useDeleteProjectResource } from '@quorvel/core/projects/resource-mutations.ts'
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { ProjectResource } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { harmlessAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { Copy, Ellipsis, FolderGit2, FolderOpen, Laptop, Monitor, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { toast } from 'sonner'
import { revealInRow } from '../../layout/collection-list/reveal-in-row.ts'
import { toastCopied } from '../../platform/toast-copied.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { githubShortLabel } from '../fields/github-short-label.ts'
import { RepositoryIcon } from '../fields/repository-icon.tsx'
import { localDirectoryLabel } from '../local-directory-label.ts'
import { ExecutionModeChip, GithubRefChip } from './resource-chips.tsx'

interface RowProps {
  resource: ProjectResource
  readOnly: boolean
}

interface GithubRepoRowProps extends RowProps {
  /** The description of the repository in the workspace's settings. */
  description: string | undefined
}

const isWebAddress = (url: string) => /^https?:\/\//i.test(url)

export function GithubRepoRow({ resource, description, readOnly }: GithubRepoRowProps) {
  const { t } = useT('projects')
  const { url = '' } = resource.resource_ref
  const name = resource.label || githubShortLabel(url)
  // The description from the workspace appears only if the resource has no label of its own. The
  // tooltip shows the address as saved, but the copied one goes through `harmlessAddress`, because
  // it may be pasted into a terminal: a `;` in it becomes `%3B`.
  return (
    <ResourceRow
      icon={<RepositoryIcon url={url} />}
      name={
        <DeferredTooltip
          content={url}
          trigger={
            // Only web URLs become links. Repositories can also have an SSH address, or an invalid one that another
            // client has saved.
            isWebAddress(url) ? (
              <a
                href={url}
                target="_blank"
                rel="noopener noreferrer"
                className="truncate rounded-xs text-label underline-offset-3 hover:underline"
              >
                {name}
              </a>
            ) : (
              <span className="truncate text-label">{name}</span>
            )
          }
        />
      }
      chip={<GithubRefChip resource={resource} readOnly={readOnly} />}
      aside={!resource.label && description?.trim()}
      menu={
        !readOnly && (
          <ResourceRowMenu
            resource={resource}
            name={name}
            copyLabel={t(($) => $.resources.copy_url)}
            copyValue={harmlessAddress(url)}
          />
        )
      }
    />
  )
}

interface LocalFolderRowProps extends RowProps {
  /** Whether the folder is on this machine. */
  current: boolean
  /**
   * Shown only if `current` is true. It can be empty, in which case the row shows just the note.
   */
  currentMachineTitle: string
  /** The machine on which the folder is. Undefined if the workspace doesn't know it. */
  machine: Pick<RuntimeMachine, 'title' | 'health'> | undefined
  serverValidatesWorktree: boolean
}

export function LocalFolderRow({
  resource,
  current,
  currentMachineTitle,
  machine,
  serverValidatesWorktree,
  readOnly,
}: LocalFolderRowProps) {
  const { t } = useT('projects')
  const name = localDirectoryLabel(resource)
  const { local_path: path = '' } = resource.resource_ref
  // This computer's title comes from the caller, so the row can name it even if the workspace has
  // no machine for its daemon.
  const title = current ? currentMachineTitle : (machine?.title ?? t(($) => $.resources.local_unknown_computer))
  // A folder on this computer gets the note about that and never the offline one. Elsewhere, a
  // known machine that isn't online is marked offline, and an online or unknown machine gets no
  // note. The value is then false or undefined, and `filter(Boolean)` below drops it together with
  // its separator.
  const note = current
    ? t(($) => $.resources.local_this_computer)
    : machine && machine.health !== 'online' && t(($) => $.resources.local_offline)
  // The capital letter is needed: JSX would take a lowercase name for an HTML element.
  const Machine = current ? Laptop : Monitor
  return (
    <ResourceRow
      icon={<FolderOpen size={16} />}
      dim={!current}
      name={
        <DeferredTooltip
          content={<span className="font-mono">{path}</span>}
          trigger={<span className="truncate text-label">{name}</span>}
        />
      }
      chip={<ExecutionModeChip {...{ resource, readOnly, serverValidatesWorktree }} />}
      aside={
        <span className="flex min-w-0 items-center gap-1.5">
          <Machine size={14} aria-hidden className="flex-none" />
          <span className="truncate">{[title, note].filter(Boolean).join(' · ')}</span>
        </span>
      }
      menu={
        !readOnly && (
          <ResourceRowMenu
            resource={resource}
            name={name}
            copyLabel={t(($) => $.resources.copy_path)}
            copyValue={path}
          />
        )
      }
    />
  )
}

/** Row for a type of resource that this version doesn't support. */
export function UnknownResourceRow({ resource, readOnly }: RowProps) {
  const { t } = useT('projects')
  // Used here directly, without the menu, because removal is the one action that works without
  // understanding the reference.
  const { remove, removing } = useRemoveResource(resource)
  return (
    <ResourceRow
      icon={<FolderGit2 size={16} />}
      name={
        <span className="truncate text-label text-muted-foreground">{resource.label || resource.resource_type}</span>
      }
      menu={
        !readOnly && (
          <IconButton label={t(($) => $.resources.remove_tooltip)} loading={removing} onClick={() => void remove()}>
            <Trash2 />
          </IconButton>
        )
      }
    />
  )
}

interface ResourceRowProps {
  icon: ReactNode
  /**
   * Fades the icon and the name, as for a folder on another machine.
   */
  dim?: boolean
  name: ReactNode
  chip?: ReactNode
  aside?: ReactNode
  /**
   * Its slot has a fixed size and stays when empty, so the text beside it ends at the same place
   * in rows with and without a menu.
   */
  menu?: ReactNode
}

/**
 * The name shrinks and is cut off when space is short, while the chip's slot keeps its size. The
 * aside takes the rest, aligned to the right. Its text asks for at least `min-w-16`, which is 4rem
 * on Tailwind's default scale; with less room it wraps to a second line, which the fixed height
 * and `overflow-hidden` hide.
 */
const ResourceRow = ({ icon, dim = false, name, chip, aside, menu }: ResourceRowProps) => (
  <div data-menu-row className="flex min-h-11 items-center gap-2.5 border-surface-border px-3">
    <span aria-hidden className={cn('flex-none', dim ? 'text-faint-foreground' : 'text-muted-foreground')}>
      {icon}
    </span>
    <span className={cn('flex min-w-0 flex-initial items-center gap-2', dim && 'text-muted-foreground')}>
      {name}
      <span className="flex min-w-0 flex-none">{chip}</span>
    </span>
    {/* If only a letter or two would fit, the text wraps below the pseudo-element and is hidden. */}
    <span className="ml-auto flex h-4 min-w-0 flex-1 flex-wrap justify-end overflow-hidden text-right text-caption text-muted-foreground before:h-full">
      <span className="max-w-full min-w-16 truncate [&>*]:justify-end">{aside}</span>
    </span>
    <span className="flex size-(--button-height-sm) flex-none items-center justify-center">{menu}</span>
  </div>
)

/** Returns a function that removes a resource. Several can be removed at the same time. */
function useRemoveResource(resource: ProjectResource) {
  const { t } = useT('projects')
  const report = useReportedChange()
  // Each row has its own mutation, so `removing` is about this resource alone and a removal in one
  // row doesn't block the others.
  const { mutateAsync, isPending: removing } = useDeleteProjectResource(
    resource.workspace_id ?? '',
    resource.project_id ?? '',
  )
  const remove = async () => {
    // Ignores a second click while the first request is still running.
    if (removing) return
    // The request is passed as a function for `report` to start, along with the text for a
    // failure. The success toast depends on its result, so a failed removal doesn't announce
    // itself as done.
    const isDone = await report(
      () => mutateAsync(resource.id),
      t(($) => $.resources.toast_remove_failed),
    )
    if (isDone) toast.success(t(($) => $.resources.toast_removed))
  }
  return { remove, removing }
}

interface ResourceRowMenuProps {
  resource: ProjectResource
  name: string
  copyLabel: string
  /**
   * Goes to the clipboard as it is, so any escaping has to happen in the caller.
   */
  copyValue: string
}

function ResourceRowMenu({ resource, name, copyLabel, copyValue }: ResourceRowMenuProps) {
  const { t } = useT('projects')
  // Held outside the menu's content, because the trigger shows the progress of the removal in
  // place of its dots.
  const { remove, removing } = useRemoveResource(resource)
  const copy = () =>
    toastCopied(
      copyText(copyValue),
      t(($) => $.resources.toast_copied),
    )
  // The name in the label tells the otherwise identical buttons of the rows apart for screen
  // readers.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={t(($) => $.resources.row_menu, { name })}
        render={<Button variant="ghost" size="icon-sm" loading={removing} />}
        className={removing ? undefined : revealInRow}
      >
        {!removing && <Ellipsis />}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => void copy()}>
          <Copy />
          {copyLabel}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => void remove()}>
          <Trash2 />
          {t(($) => $.resources.remove_tooltip)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
