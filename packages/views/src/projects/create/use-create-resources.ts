/*
 * Holds the code choice for a new project and turns it into the resource inputs to create it with.
 * Edits to the choice go through one function, which writes the same patch to the local copy and
 * to the draft store. The local copy drives what is rendered, while the store is only read at the
 * moment it is needed. The folder mode is worked out on each render from the folder, the config
 * and the runtimes, and is stored only when it has been picked explicitly.
 */
import type { ProjectResourceInput } from '@quorvel/core/api/endpoints/projects.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useProjectDraftStore, type ProjectCode } from '@quorvel/core/drafts/project-draft-store.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  buildLocalDirectoryResourceRef,
  preselectedMode,
  worktreeUnavailableReason,
  type LocalDirectoryMode,
} from '@quorvel/core/projects/project-resources.ts'
import { runtimeAdvertisesLocalWorktree } from '@quorvel/core/runtimes/local-worktree.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useLocalDaemonStatus } from '../../platform/local-daemon-status.ts'
import { chooseLocalFolder } from '../fields/choose-local-folder.ts'
import { githubRefHasError } from '../fields/github-ref-field.tsx'

/**
 * Used when the draft holds no code choice yet.
 */
const noCode: ProjectCode = { source: 'repos', urls: [], branches: {} }

/**
 * Returns the state for selecting a new project's code: repositories with their branches, or a folder on this machine.
 * The choice is part of the project's draft.
 */
export function useCreateResources() {
  const { t } = useT('modals')
  // Reads the store without subscribing to it, so changes made to the draft elsewhere don't
  // rerender the dialog.
  const draft = () => useProjectDraftStore.getState().draft.code ?? noCode
  // A copy, because the draft is cleared before the dialog has faded out.
  const [code, setCode] = useState(draft)
  // The store's side is merged with the store's current value and not with the local copy. A key
  // that is present with the value undefined overwrites the old value, which clearFolder relies
  // on.
  const change = (patch: Partial<ProjectCode>) => {
    setCode((held) => ({ ...held, ...patch }))
    useProjectDraftStore.getState().setDraft({ code: { ...draft(), ...patch } })
  }
  const { source, urls, branches, folder } = code
  const [pickError, setPickError] = useState('')
  const [isPicking, setPicking] = useState(false)

  const { daemonId } = useLocalDaemonStatus()
  const { data: runtimes = [] } = useQuery(runtimeListOptions(useWorkspaceId()))
  const isSupported = useConfigStore(({ localWorktreeSupported }) => localWorktreeSupported)
  const unavailableReason = worktreeUnavailableReason(folder?.isGitRepo, isSupported)
  // A reason against worktrees wins even over a mode picked earlier. The picked mode stays stored,
  // so it counts again once the reason is gone.
  const mode: LocalDirectoryMode = unavailableReason
    ? 'in_place'
    : (code.mode ??
      preselectedMode(folder?.isGitRepo === true, isSupported, runtimeAdvertisesLocalWorktree(runtimes, daemonId)))

  // Trims the branch and drops the entry if nothing is left: ' dev ' is stored as 'dev', while ' '
  // removes the key.
  const withBranch = (url: string, branch: string) => {
    const others = omit(branches, [url])
    return branch.trim() ? { ...others, [url]: branch.trim() } : others
  }
  // Adding a selected repository again keeps its position and creates no duplicate, but replaces
  // its branch. Without a branch argument, the stored branch is removed.
  const addRepo = (url: string, branch = '') =>
    change({ urls: urls.includes(url) ? urls : [...urls, url], branches: withBranch(url, branch) })
  // Deselecting leaves the branch entry in place, so it is back if the repository is selected
  // again. Until then it has no effect, because resources() looks up branches for selected URLs
  // only.
  const toggleRepo = (url: string) =>
    change({ urls: urls.includes(url) ? urls.filter((one) => one !== url) : [...urls, url] })

  const pickFolder = async () => {
    if (isPicking) return
    setPickError('')
    setPicking(true)
    try {
      const choice = await chooseLocalFolder(folder?.path)
      // A reason other than the two below shows no message and keeps the previous folder.
      if (choice.ok) change({ folder: choice.folder })
      else if (choice.reason === 'pick_failed')
        setPickError(choice.error || t(($) => $.create_project.local_pick_failed))
      else if (choice.reason === 'invalid') setPickError(choice.error || t(($) => $.create_project.local_invalid_dir))
    } catch {
      setPickError(t(($) => $.create_project.local_pick_failed))
    } finally {
      // Also runs after a failure; otherwise isPicking would stay true and block further picks.
      setPicking(false)
    }
  }
  const clearFolder = () => {
    // The mode goes with the folder, so that the next folder starts from a preselected mode again.
    change({ folder: undefined, mode: undefined })
    setPickError('')
  }

  const resources = (): ProjectResourceInput[] => {
    if (source === 'repos')
      return urls.map((url) => ({
        resource_type: 'github_repo',
        resource_ref: { url, ...(branches[url] && { ref: branches[url] }) },
      }))
    // A folder can only be referenced together with the id of this machine's daemon, so without
    // one the list is empty.
    if (!folder || !daemonId) return []
    const ref = buildLocalDirectoryResourceRef({ localPath: folder.path, daemonId, label: folder.label, mode })
    return [{ resource_type: 'local_directory', resource_ref: ref }]
  }
  return {
    source,
    setSource: (next: ProjectCode['source']) => {
      // Only the source changes. Repositories and folder are both kept, so switching back restores
      // the earlier choice.
      change({ source: next })
      setPickError('')
    },
    urls,
    branches,
    addRepo,
    toggleRepo,
    setBranch: (url: string, branch: string) => change({ branches: withBranch(url, branch) }),
    folder,
    mode,
    setMode: (next: LocalDirectoryMode) => change({ mode: next }),
    unavailableReason,
    pickFolder,
    clearFolder,
    isPicking,
    pickError,
    hasDaemon: daemonId !== null,
    resources,
    hasFaults: source === 'repos' && urls.some((url) => githubRefHasError(branches[url] ?? '')),
  }
}

export type CreateResources = ReturnType<typeof useCreateResources>
