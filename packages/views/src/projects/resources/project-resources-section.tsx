/*
 * Loads a project's resources and shows them in one card, split into repositories, local folders
 * and everything else. A folder's row needs more than the resource holds, so the workspace's
 * runtimes are grouped into machines and the folder finds its machine by daemon id. The id of the
 * local daemon decides which folders are on this computer. The menu for adding resources gets the
 * same runtimes, daemon status and server flag as the rows are built from.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectResourcesOptions } from '@quorvel/core/projects/project-list.ts'
import { isGithubRef, isLocalDirectoryRef } from '@quorvel/core/projects/project-resources.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { ProjectResource } from '@quorvel/core/types/project.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useQuery } from '@tanstack/react-query'
import { FolderGit2 } from 'lucide-react'
import { useMemo } from 'react'
import {
  ObjectSection,
  ObjectSectionCard,
  ObjectSectionEmpty,
  ObjectSectionFailure,
} from '../../layout/object-page/object-section.tsx'
import { useLocalDaemonStatus } from '../../platform/local-daemon-status.ts'
import { isDesktopShell } from '../../platform/local-directory.ts'
import { useWorkspaceRepos } from '../fields/use-workspace-repos.ts'
import { AddResourceMenu } from './add-resource-menu.tsx'
import { GithubRepoRow, LocalFolderRow, UnknownResourceRow } from './resource-rows.tsx'

interface ProjectResourcesSectionProps {
  projectId: string
  readOnly?: boolean
}

const noResources: ProjectResource[] = []
/**
 * One array for the whole module, because `runtimes` is a dependency of the memo below. A literal
 * `[]` as the default would be new at each render without data and would rebuild the machines each
 * time.
 */
const noRuntimes: AgentRuntime[] = []

/** Section with the repositories and local folders that a project's agents work in. */
export function ProjectResourcesSection({ projectId, readOnly = false }: ProjectResourcesSectionProps) {
  const { t } = useT('projects')
  const ws = useWorkspaceId()
  const { data, isError, refetch } = useQuery(projectResourcesOptions(ws, projectId))
  const resources = data?.resources ?? noResources
  const repositories = resources.filter(isGithubRef)
  const folders = resources.filter(isLocalDirectoryRef)
  // Whatever neither check accepts still gets a row, so that it counts in the header and can be
  // removed.
  const others = resources.filter((resource) => !isGithubRef(resource) && !isLocalDirectoryRef(resource))
  const workspaceRepos = useWorkspaceRepos()

  const isDesktop = isDesktopShell()
  const canAddFolder = isDesktop && !readOnly
  const daemonStatus = useLocalDaemonStatus()
  const { daemonId, deviceName } = daemonStatus
  // Runtimes serve to describe the machines of folders and to add a folder. A project with
  // repositories alone, seen in a browser, needs neither.
  const needsRuntimes = folders.length > 0 || canAddFolder
  // The time of the last successful fetch stands in for the current time. It changes only with new
  // data, whereas `Date.now()` would differ between renders and defeat the memo.
  const { data: runtimes = noRuntimes, dataUpdatedAt: now } = useQuery(runtimeListOptions(needsRuntimes ? ws : ''))
  const serverValidatesWorktree = useConfigStore(({ localWorktreeSupported }) => localWorktreeSupported)
  const machines = useMemo(
    () =>
      buildRuntimeMachines(runtimes, {
        now,
        ...(daemonId && { localDaemonId: daemonId }),
        ...(deviceName && { localMachineName: deviceName }),
      }),
    [runtimes, now, daemonId, deviceName],
  )
  const machineOf = (id: string | null | undefined) => (id ? machines.find((one) => one.daemonId === id) : undefined)
  // The null check matters because a missing daemon id on both sides would otherwise count as a
  // match.
  const isCurrent = ({ resource_ref: ref }: ProjectResource) =>
    isDesktop && daemonId !== null && ref.daemon_id === daemonId
  // Puts this computer's folders first. With A elsewhere, B here and C elsewhere, comparing A with
  // B gives 1 - 0 = 1, so B moves ahead; A and C compare as 0 and keep their order, since the sort
  // is stable. The result is B, A, C.
  const sortedFolders = folders.toSorted((a, b) => Number(isCurrent(b)) - Number(isCurrent(a)))

  // A failed refetch leaves the earlier data in place, so the failure text replaces the list only
  // if nothing has ever loaded. A repository's description is found by comparing URLs as exact
  // strings.
  return (
    <ObjectSection
      title={t(($) => $.resources.section_header)}
      collapsible
      count={resources.length > 0 ? resources.length : undefined}
      action={
        !readOnly && (
          <AddResourceMenu
            wsId={ws}
            projectId={projectId}
            attachedUrls={repositories.map(({ resource_ref: ref }) => ref.url ?? '')}
            workspaceRepos={workspaceRepos}
            canAddFolder={canAddFolder}
            hasCurrentFolder={folders.some(isCurrent)}
            daemonStatus={daemonStatus}
            runtimes={runtimes}
            serverValidatesWorktree={serverValidatesWorktree}
          />
        )
      }
    >
      {isError && !data ? (
        <ObjectSectionFailure
          text={t(($) => $.resources.load_failed)}
          retryLabel={t(($) => $.page.retry)}
          onRetry={() => void refetch()}
        />
      ) : resources.length === 0 ? (
        <ObjectSectionEmpty
          icon={FolderGit2}
          description={readOnly ? t(($) => $.resources.empty_read_only) : t(($) => $.resources.empty)}
        />
      ) : (
        <ObjectSectionCard>
          {repositories.map((resource) => (
            <GithubRepoRow
              key={resource.id}
              resource={resource}
              description={workspaceRepos.find(({ url }) => url === resource.resource_ref.url)?.description}
              readOnly={readOnly}
            />
          ))}
          {sortedFolders.map((resource) => (
            <LocalFolderRow
              key={resource.id}
              resource={resource}
              current={isCurrent(resource)}
              currentMachineTitle={machineOf(daemonId)?.title ?? deviceName ?? ''}
              machine={machineOf(resource.resource_ref.daemon_id)}
              serverValidatesWorktree={serverValidatesWorktree}
              readOnly={readOnly}
            />
          ))}
          {others.map((resource) => (
            <UnknownResourceRow key={resource.id} resource={resource} readOnly={readOnly} />
          ))}
        </ObjectSectionCard>
      )}
    </ObjectSection>
  )
}
