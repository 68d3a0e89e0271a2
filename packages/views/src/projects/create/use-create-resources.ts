import type { ProjectResourceInput } from '@quorvel/core/api/endpoints/projects.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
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
import { chooseLocalFolder, type LocalFolder } from '../fields/choose-local-folder.ts'
import { githubRefHasError } from '../fields/github-ref-field.tsx'
import type { UnaddedRepository } from '../resources/add-repository-panel.tsx'

export type ProjectSource = 'repos' | 'local'

/**
 * Returns the state for selecting a new project's code: repositories with their branches, or a folder on this machine.
 */
export function useCreateResources() {
  const { t } = useT('modals')
  const [source, setSourceState] = useState<ProjectSource>('repos')
  const [urls, setUrls] = useState<string[]>([])
  /**
   * The branch for each repository URL. Entries are kept when a repository is deselected, so that its branch is
   * restored with it.
   */
  const [branches, setBranches] = useState<Readonly<Record<string, string>>>({})
  const [unadded, setUnadded] = useState<UnaddedRepository>()
  const [folder, setFolder] = useState<LocalFolder | null>(null)
  const [chosenMode, setMode] = useState<LocalDirectoryMode | null>(null)
  const [pickError, setPickError] = useState('')
  const [isPicking, setPicking] = useState(false)

  const { daemonId } = useLocalDaemonStatus()
  const { data: runtimes = [] } = useQuery(runtimeListOptions(useWorkspaceId()))
  const isSupported = useConfigStore(({ localWorktreeSupported }) => localWorktreeSupported)
  const unavailableReason = worktreeUnavailableReason(folder?.isGitRepo, isSupported)
  const mode: LocalDirectoryMode = unavailableReason
    ? 'in_place'
    : (chosenMode ??
      preselectedMode(folder?.isGitRepo === true, isSupported, runtimeAdvertisesLocalWorktree(runtimes, daemonId)))

  const setBranch = (url: string, branch: string) => {
    const others = omit(branches, [url])
    setBranches(branch.trim() ? { ...others, [url]: branch.trim() } : others)
  }
  const addRepo = (url: string, branch = '') => {
    setUrls((held) => (held.includes(url) ? held : [...held, url]))
    setBranch(url, branch)
    setUnadded(undefined)
  }
  const toggleRepo = (url: string) =>
    setUrls((held) => (held.includes(url) ? held.filter((one) => one !== url) : [...held, url]))

  const pickFolder = async () => {
    if (isPicking) return
    setPickError('')
    setPicking(true)
    try {
      const choice = await chooseLocalFolder(folder?.path)
      if (choice.ok) setFolder(choice.folder)
      else if (choice.reason === 'pick_failed')
        setPickError(choice.error || t(($) => $.create_project.local_pick_failed))
      else if (choice.reason === 'invalid') setPickError(choice.error || t(($) => $.create_project.local_invalid_dir))
    } catch {
      setPickError(t(($) => $.create_project.local_pick_failed))
    } finally {
      setPicking(false)
    }
  }
  const clearFolder = () => {
    setFolder(null)
    setMode(null)
    setPickError('')
  }

  const resources = (): ProjectResourceInput[] => {
    if (source === 'repos') {
      const refs = { ...branches, ...(unadded && { [unadded.url.trim()]: unadded.branch.trim() }) }
      // An address that was typed counts without a press on "Add", too.
      return [...new Set([...urls, ...(unadded ? [unadded.url.trim()] : [])])].map((url) => ({
        resource_type: 'github_repo',
        resource_ref: { url, ...(refs[url] && { ref: refs[url] }) },
      }))
    }
    if (!folder || !daemonId) return []
    const ref = buildLocalDirectoryResourceRef({ localPath: folder.path, daemonId, label: folder.label, mode })
    return [{ resource_type: 'local_directory', resource_ref: ref }]
  }
  return {
    source,
    setSource: (next: ProjectSource) => {
      setSourceState(next)
      setPickError('')
    },
    urls,
    branches,
    addRepo,
    toggleRepo,
    setBranch,
    unadded,
    setUnadded,
    folder,
    mode,
    setMode,
    unavailableReason,
    pickFolder,
    clearFolder,
    isPicking,
    pickError,
    hasDaemon: daemonId !== null,
    resources,
    hasFaults:
      source === 'repos' &&
      [unadded?.branch ?? '', ...urls.map((url) => branches[url] ?? '')].some((branch) => githubRefHasError(branch)),
  }
}

export type CreateResources = ReturnType<typeof useCreateResources>
