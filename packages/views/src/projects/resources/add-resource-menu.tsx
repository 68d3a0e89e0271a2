import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import {
  buildLocalDirectoryResourceRef,
  preselectedMode,
  worktreeUnavailableReason,
  type LocalDirectoryMode,
} from '@quorvel/core/projects/project-resources.ts'
import { useCreateProjectResource } from '@quorvel/core/projects/resource-mutations.ts'
import { runtimeAdvertisesLocalWorktree } from '@quorvel/core/runtimes/local-worktree.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Popover, PopoverContent } from '@quorvel/ui/components/popover.tsx'
import { Folder, FolderGit2, FolderOpen, Plus } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { ObjectSectionAction } from '../../layout/object-page/object-section.tsx'
import type { LocalDaemonStatus } from '../../platform/local-daemon-status.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { LastWhileOpen } from '../../popups/last-while-open.tsx'
import { chooseLocalFolder, type LocalFolder, type LocalFolderChoice } from '../fields/choose-local-folder.ts'
import { LocalDirectoryModeOptions } from '../fields/local-directory-mode-options.tsx'
import type { WorkspaceRepo } from '../fields/use-workspace-repos.ts'
import { AddRepositoryPanel } from './add-repository-panel.tsx'
import { InlineError } from './inline-error.tsx'

interface AddResourceMenuProps {
  wsId: string
  projectId: string
  /** The URLs of the project's repositories. */
  attachedUrls: readonly string[]
  workspaceRepos: readonly WorkspaceRepo[]
  canAddFolder: boolean
  /** Whether the project already has a folder on this machine. */
  hasCurrentFolder: boolean
  daemonStatus: LocalDaemonStatus
  runtimes: readonly AgentRuntime[]
  serverValidatesWorktree: boolean
}

interface PendingFolder extends LocalFolder {
  mode: LocalDirectoryMode
}

/** Menu to add a repository or a local folder to a project. */
export function AddResourceMenu(props: AddResourceMenuProps) {
  const { wsId, projectId, attachedUrls, workspaceRepos, daemonStatus, runtimes, serverValidatesWorktree } = props
  const { t } = useT('projects')
  const failureText = useFailureText()
  const report = useReportedChange()
  const { mutateAsync: create, isPending: isAdding } = useCreateProjectResource(wsId, projectId)
  const anchor = useRef<HTMLButtonElement>(null)
  const [isRepoOpen, setRepoOpen] = useState(false)
  const [isPicking, setPicking] = useState(false)
  const [pending, setPending] = useState<PendingFolder | null>(null)
  const [error, setError] = useState('')
  const daemonId = daemonStatus.running ? daemonStatus.daemonId : null
  const obstacle = useFolderObstacle(props, daemonId !== null)

  const attach = async (url: string, ref?: string) => {
    const isDone = await report(
      () => create({ resource_type: 'github_repo', resource_ref: { url, ...(ref && { ref }) } }),
      t(($) => $.resources.toast_attach_failed),
    )
    if (isDone) {
      toast.success(t(($) => $.resources.toast_attached))
      setRepoOpen(false)
    }
  }
  const pickFolder = async () => {
    if (isPicking || daemonId === null) return
    setPicking(true)
    const pickFailed = t(($) => $.resources.toast_local_pick_failed)
    await report(async () => {
      const choice = await chooseLocalFolder()
      if (!choice.ok) {
        const message = choiceFailureText(choice, t)
        if (message !== null) toast.error(message || pickFailed)
        return
      }
      const { folder } = choice
      const advertises = runtimeAdvertisesLocalWorktree(runtimes, daemonId)
      setError('')
      setPending({
        ...folder,
        label: folder.label || folder.path,
        mode: preselectedMode(folder.isGitRepo, serverValidatesWorktree, advertises),
      })
    }, pickFailed)
    setPicking(false)
  }
  const addFolder = async () => {
    if (!pending || daemonId === null || isAdding) return
    setError('')
    const { path, label, mode } = pending
    try {
      await create({
        resource_type: 'local_directory',
        resource_ref: buildLocalDirectoryResourceRef({ localPath: path, daemonId, label, mode }),
      })
      toast.success(t(($) => $.resources.toast_local_attached))
      setPending(null)
    } catch (failure) {
      const otherwise = t(($) => $.resources.toast_attach_failed)
      setError(failureText(failure, otherwise))
    }
  }
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          ref={anchor}
          disabled={isPicking}
          render={<ObjectSectionAction icon={Plus}>{t(($) => $.resources.add)}</ObjectSectionAction>}
        />
        <DropdownMenuContent align="end" className="w-72">
          <AddMenuItem
            icon={<FolderGit2 className="mt-0.5" />}
            title={t(($) => $.resources.add_repo)}
            hint={t(($) => $.resources.add_repo_hint)}
            onClick={() => setRepoOpen(true)}
          />
          <AddMenuItem
            icon={<Folder className="mt-0.5" />}
            title={t(($) => $.resources.add_local)}
            hint={obstacle ?? t(($) => $.resources.add_local_hint)}
            disabled={obstacle !== null}
            onClick={() => void pickFolder()}
          />
        </DropdownMenuContent>
      </DropdownMenu>
      <Popover open={isRepoOpen} onOpenChange={(open) => !isAdding && setRepoOpen(open)}>
        <PopoverContent aria-label={t(($) => $.resources.add_repo)} anchor={anchor} align="end" className="w-72">
          <AddRepositoryPanel
            workspaceRepos={workspaceRepos}
            attachedUrls={attachedUrls}
            busy={isAdding}
            onAttach={attach}
          />
        </PopoverContent>
      </Popover>
      <Dialog open={pending !== null} isBusy={isAdding} onOpenChange={(open) => !open && setPending(null)}>
        <DialogContent>
          <LastWhileOpen open={pending !== null}>
            {pending && (
              <>
                <DialogHeader>
                  <DialogTitle>{t(($) => $.resources.local_dialog_title)}</DialogTitle>
                  <DialogDescription>{t(($) => $.resources.local_dialog_description)}</DialogDescription>
                </DialogHeader>
                <div className="flex items-center gap-3 rounded-md border border-border px-3 py-2">
                  <FolderOpen size={18} className="flex-none text-muted-foreground" />
                  <span className="min-w-0 flex-1">
                    <span className="block truncate text-label">{pending.label}</span>
                    <span className="block font-mono text-caption break-all text-muted-foreground">{pending.path}</span>
                  </span>
                  <Button variant="ghost" size="sm" disabled={isPicking || isAdding} onClick={() => void pickFolder()}>
                    {t(($) => $.resources.local_dialog_change)}
                  </Button>
                </div>
                <div className="flex flex-col gap-2">
                  <h3 className="text-label">{t(($) => $.resources.local_dialog_mode_label)}</h3>
                  <LocalDirectoryModeOptions
                    value={pending.mode}
                    onChange={(mode) => setPending({ ...pending, mode })}
                    unavailableReason={worktreeUnavailableReason(pending.isGitRepo, serverValidatesWorktree)}
                  />
                </div>
                {error && <InlineError message={error} />}
              </>
            )}
          </LastWhileOpen>
          <DialogFooter>
            <Button variant="outline" disabled={isAdding} onClick={() => setPending(null)}>
              {t(($) => $.resources.mode_cancel)}
            </Button>
            <Button loading={isAdding} onClick={() => void addFolder()}>
              {t(($) => $.resources.mode_add)}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  )
}

/** Returns why no local folder can be added, or null if it can. */
function useFolderObstacle(
  { canAddFolder, hasCurrentFolder }: Pick<AddResourceMenuProps, 'canAddFolder' | 'hasCurrentFolder'>,
  isDaemonReady: boolean,
): string | null {
  const { t } = useT('projects')
  if (!canAddFolder) return t(($) => $.resources.add_local_desktop_only)
  if (!isDaemonReady) return t(($) => $.resources.local_daemon_offline_hint)
  return hasCurrentFolder ? t(($) => $.resources.add_local_exists) : null
}

/**
 * Returns the error to show if no folder was selected. Returns null if the user cancelled, and an empty string for a
 * general error message.
 */
function choiceFailureText(choice: Extract<LocalFolderChoice, { ok: false }>, t: Lookup): string | null {
  if (choice.reason === 'cancelled') return null
  if (choice.reason === 'pick_failed') return choice.error ?? ''
  switch (choice.check) {
    case 'not_absolute':
      return t(($) => $.resources.local_validate_not_absolute)
    case 'not_found':
      return t(($) => $.resources.local_validate_not_found)
    case 'not_a_directory':
      return t(($) => $.resources.local_validate_not_a_directory)
    case 'not_readable':
      return t(($) => $.resources.local_validate_not_readable)
    case 'not_writable':
      return t(($) => $.resources.local_validate_not_writable)
    case 'unsupported':
      return t(($) => $.resources.local_validate_unsupported)
    default:
      return choice.error ?? ''
  }
}

interface AddMenuItemProps {
  icon: ReactNode
  title: string
  hint: string
  disabled?: boolean
  onClick: () => void
}

const AddMenuItem = ({ icon, title, hint, disabled, onClick }: AddMenuItemProps) => (
  <DropdownMenuItem disabled={disabled} onClick={onClick} className="items-start py-1.5">
    {icon}
    <span className="flex min-w-0 flex-col">
      <span>{title}</span>
      <span className="text-caption text-pretty text-muted-foreground">{hint}</span>
    </span>
  </DropdownMenuItem>
)
