/*
 * Lists the workspace's repositories and lets managers add, edit, remove or import them. Three
 * pieces of state each drive one overlay: `draft` the edit dialog, `picker` the GitHub import and
 * `removing` the delete confirmation. Every change is expressed as a function from the saved list
 * to a new one and goes through `useWriteRepositories`, while the rows are drawn from the
 * workspace prop. The GitHub installation list is only read from the query cache here, and it
 * decides whether importing is offered.
 */
import type { GitHubRepository } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { githubInstallationsOptions } from '@quorvel/core/source-control/code-hosts.ts'
import { GITHUB_HOST, repositoryIdentity } from '@quorvel/core/source-control/repository-identity.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { updateWorkspace } from '@quorvel/core/workspace/update-workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Ellipsis, FolderGit2, Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Confirm } from '../modals/confirm.tsx'
import { useSingleChange } from '../platform/use-single-change.ts'
import { GithubIcon } from '../projects/fields/repository-icon.tsx'
import { SettingsCard } from '../settings/blocks/settings-card.tsx'
import { SettingsSection } from '../settings/blocks/settings-section.tsx'
import { GitHubPicker } from './github-picker.tsx'
import { HostRow } from './host-row.tsx'
import { RepositoryDialog } from './repository-dialog.tsx'
import {
  descriptionOf,
  importedEntries,
  withDraft,
  type RepositoryDraft,
  type RepositoryEntry,
} from './repository-edits.ts'
import type { GitHubConnection } from './use-connect-github.ts'
import { useGitHubReturn } from './use-github-return.ts'

interface RepositoriesSectionProps {
  workspace: Workspace
  canManage: boolean
  connection: GitHubConnection
}

/** The repositories that the workspace's agents work in. */
export function RepositoriesSection({ workspace, canManage, connection }: RepositoriesSectionProps) {
  const { t } = useT('settings')
  const { repos = [] } = workspace
  const { isSaving, persist, write } = useWriteRepositories(workspace)
  // Set for both adding and editing; `editing` is undefined for a new entry and holds the original
  // entry otherwise.
  const [draft, setDraft] = useState<RepositoryDraft>()
  // The address of the entry to delete. It identifies the entry, as it also does for the row keys.
  const [removing, setRemoving] = useState<string>()
  // The picker is mounted only while this is set, so each opening starts with fresh local state.
  const [picker, setPicker] = useState<{ installationId: string; preselects: boolean }>()
  // With `enabled: false` this component doesn't start the fetch on mount; it follows the cached
  // result that another user of the same query loads. Until then `list` is undefined and the
  // import button stays hidden.
  const { data: list, isFetching } = useQuery({ ...githubInstallationsOptions(workspace.id), enabled: false })
  const installations = list?.installations ?? []
  // An explicit `browse_configured: false` is respected, because `??` falls back to `configured`
  // only when the field is absent or null.
  const isBrowsable = list?.browse_configured ?? list?.configured ?? false
  // The ids are withheld as undefined while the list is missing or being fetched, so that the hook
  // can tell "not known yet" from "no installations" and doesn't get ids from a list that is being
  // replaced.
  useGitHubReturn({
    connection,
    canManage: list?.can_manage === true,
    installationIds: list && !isFetching ? installations.map(({ id }) => id) : undefined,
    isBrowsable,
    // Opens the picker on the account just installed, with `preselects` on, unlike the button
    // below, which turns it off.
    onInstalled: (installationId) => setPicker({ installationId, preselects: true }),
  })

  // The draft is cleared only after a successful save, so a failure leaves the dialog open with
  // what was typed.
  const save = async (next: RepositoryDraft) => {
    if (await persist((held) => withDraft(held, next))) setDraft(undefined)
  }
  const importRepositories = async (selected: GitHubRepository[]) => {
    // The selection is checked twice. Against the rendered list it shows whether there is anything
    // to add: if the one chosen repository is already listed, the result is empty and the picker
    // closes without a request. Inside `persist` it is checked again against the list as saved, so
    // an entry added in the meantime isn't imported a second time.
    const isDone =
      importedEntries(repos, selected).length === 0 ||
      (await persist((held) => [...held, ...importedEntries(held, selected)]))
    if (isDone) setPicker(undefined)
  }
  // Starts on the first installation, or begins the connect flow when there is none to browse.
  const openPicker = () => {
    const [first] = installations
    if (first) setPicker({ installationId: first.id, preselects: false })
    else connection.connect()
  }
  return (
    <SettingsSection
      anchor="repositories"
      title={t(($) => $.repositories.section_title)}
      description={t(($) => $.repositories.description)}
      action={
        canManage && (
          <>
            {list?.can_manage && isBrowsable && (
              <Button variant="outline" size="sm" loading={connection.connecting} onClick={openPicker}>
                <GithubIcon size={14} />
                {t(($) => $.repositories.github_picker_open)}
              </Button>
            )}
            <Button
              variant="outline"
              size="sm"
              onClick={() => setDraft({ editing: undefined, url: '', description: '' })}
            >
              <Plus />
              {t(($) => $.repositories.add)}
            </Button>
          </>
        )
      }
    >
      <SettingsCard>
        {repos.length === 0 && <p className="px-4 py-4 text-muted-foreground">{t(($) => $.repositories.empty)}</p>}
        {repos.map((repo) => (
          <RepositoryRow
            key={repo.url}
            repo={repo}
            canManage={canManage}
            onEdit={() => setDraft({ editing: repo, url: repo.url, description: descriptionOf(repo) })}
            onRemove={() => setRemoving(repo.url)}
          />
        ))}
      </SettingsCard>
      <RepositoryDialog
        draft={draft}
        repos={repos}
        isSaving={isSaving}
        onChange={setDraft}
        onClose={() => setDraft(undefined)}
        onSave={(next) => void save(next)}
      />
      {picker && (
        <GitHubPicker
          ws={workspace.id}
          repos={repos}
          installations={installations}
          {...picker}
          isSaving={isSaving}
          onClose={() => setPicker(undefined)}
          onImport={(selected) => void importRepositories(selected)}
        />
      )}
      <Confirm
        open={removing !== undefined}
        onOpenChange={() => setRemoving(undefined)}
        title={t(($) => $.repositories.delete_confirm_title)}
        description={t(($) => $.repositories.delete_confirm_description, { url: removing ?? '' })}
        cancelLabel={t(($) => $.repositories.cancel)}
        confirmLabel={t(($) => $.repositories.delete_confirm_action)}
        destructive
        failure={t(($) => $.repositories.toast_save_failed)}
        onConfirm={() => write((held) => held.filter(({ url }) => url !== removing))}
      />
    </SettingsSection>
  )
}

/**
 * Must work from the list it is given and not from the rendered one, which may be older than what
 * is saved.
 */
type RepositoryChange = (held: RepositoryEntry[]) => RepositoryEntry[]

/**
 * Offers two ways to save the same kind of change. `persist` suits the dialog and the picker,
 * which need to know whether to close. `write` rejects on failure and suits `Confirm`, which
 * brings its own failure text. `isSaving` follows `persist` only.
 */
function useWriteRepositories({ id }: Workspace) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  const { isRunning: isSaving, run } = useSingleChange()
  /** The server replaces the whole list, so the change is applied to the list as it is saved now. */
  const write = (change: RepositoryChange) =>
    updateWorkspace(cache, id, (held) => ({ repos: change(held?.repos ?? []) }))
  /** Reports a failure itself, and resolves to whether the change was saved. */
  const persist = (change: RepositoryChange): Promise<boolean> =>
    run(
      () => write(change),
      t(($) => $.repositories.toast_save_failed),
    )
  return { isSaving, persist, write }
}

interface RepositoryRowProps {
  repo: RepositoryEntry
  canManage: boolean
  onEdit: () => void
  onRemove: () => void
}

/**
 * Shows the GitHub icon when the address resolves to a repository on that host. The slash in the
 * comparison makes the host match as a whole, so one followed by a port doesn't count, and an
 * address without an identity gets the folder icon.
 */
function RepositoryRow({ repo, canManage, onEdit, onRemove }: RepositoryRowProps) {
  const { t } = useT('settings')
  const { url } = repo
  return (
    <HostRow
      icon={repositoryIdentity(url)?.startsWith(`${GITHUB_HOST}/`) ? <GithubIcon /> : <FolderGit2 />}
      title={
        <TruncatedTooltip content={url} focusable>
          <span className="block truncate font-mono text-label font-normal">{url}</span>
        </TruncatedTooltip>
      }
      description={descriptionOf(repo)}
    >
      {canManage && (
        <DropdownMenu>
          <DropdownMenuTrigger render={<IconButton label={t(($) => $.repositories.actions_aria, { url })} />}>
            <Ellipsis />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuItem onClick={onEdit}>
              <Pencil />
              {t(($) => $.repositories.edit)}
            </DropdownMenuItem>
            <DropdownMenuItem variant="destructive" onClick={onRemove}>
              <Trash2 />
              {t(($) => $.repositories.delete_confirm_action)}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </HostRow>
  )
}
