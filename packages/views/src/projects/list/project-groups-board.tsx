/*
 * Builds the columns of `ProjectBoard` for the chosen grouping and turns a drop back into a change
 * of the project. The column key connects the two directions: projects are grouped under it,
 * `useColumnHeads` finds its label and icon, and `onMove` translates it into a folder move or a
 * patch. Status and priority have fixed columns, whereas the lead columns come from the projects
 * themselves.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { groupProjects, leadFilterValue, projectGroupPatch } from '@quorvel/core/projects/project-rows.ts'
import type { ProjectGrouping } from '@quorvel/core/projects/project-view-store.ts'
import { PROJECT_PRIORITY_ORDER, PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Folder, FolderMinus } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { PriorityIcon } from '../../issues/glyphs/priority-icon.tsx'
import { useProjectPriorityLabels } from '../components/project-priority-config.ts'
import { projectStatusColors, useProjectStatusLabels } from '../components/project-status-config.ts'
import { useChangeProject } from '../fields/use-change-project.ts'
import { useProjectFolders } from '../folders-extension.ts'
import { NoLead } from './project-board-card.tsx'
import { ProjectBoard } from './project-board.tsx'

interface ProjectGroupsBoardProps {
  /** The projects in the order in which the page sorts them. */
  projects: readonly Project[]
  groupBy: ProjectGrouping
  pinnedIds: ReadonlySet<string>
  mayDelete: (project: Project) => boolean
  isReadOnly: boolean
}

/**
 * Key of the column for projects without a lead or a folder. A drop on it in the folder grouping
 * is passed on as null.
 */
const NONE = 'none'

/** The board of the projects page: a column for each status, priority, lead or folder. */
export function ProjectGroupsBoard({ projects, groupBy, ...rights }: ProjectGroupsBoardProps) {
  const change = useChangeProject()
  const { folders, folderOf, canFile, moveProject } = useProjectFolders(useWorkspaceId())
  // The saved grouping can be by folder although folders aren't available here. Use the status instead.
  const field = groupBy === 'folder' && !canFile ? 'status' : groupBy
  // These are functions, so that just the list for the current grouping is built. The one for
  // leads has to go through all projects.
  const keysOf: Record<ProjectGrouping, () => readonly string[]> = {
    status: () => PROJECT_STATUS_ORDER,
    priority: () => PROJECT_PRIORITY_ORDER,
    folder: () => [...folders.map(({ id }) => id), NONE],
    // The empty array makes `flatMap` drop projects without a lead, and the `Set` keeps each lead
    // once, in the order of first appearance. The leads `member:a`, none, `agent:b`, `member:a`
    // give the columns `member:a`, `agent:b` and `none`. Somebody who leads none of these projects
    // has no column to drop a card on.
    lead: () => [...new Set(projects.flatMap((project) => leadFilterValue(project) ?? [])), NONE],
  }
  const headOf = useColumnHeads(field)
  const columns = groupProjects(projects, field, keysOf[field](), folderOf).map((group) => ({
    ...group,
    ...headOf(group.key),
  }))
  return (
    <ProjectBoard
      {...rights}
      columns={columns}
      onUpdate={change}
      onMove={(project, key) => {
        // A folder is changed through its own function, not through a patch of the project, so
        // this case must be split off before `projectGroupPatch`.
        if (field === 'folder') moveProject(project.id, key === NONE ? null : key)
        else change(project, projectGroupPatch(field, key))
      }}
    />
  )
}

/** Returns a function that returns the label and icon of a column. */
function useColumnHeads(field: ProjectGrouping): (key: string) => { label: string; icon: ReactNode } {
  // The hooks run for every grouping, because their order must not change between renders. The
  // returned function just reads their results and can therefore be called in a loop over the
  // columns.
  const { t } = useT('projects')
  const statuses = useProjectStatusLabels()
  const priorities = useProjectPriorityLabels()
  const { getActorName } = useActorName()
  const { folders, labels } = useProjectFolders(useWorkspaceId())
  return (key) => {
    switch (field) {
      case 'status':
        return {
          label: statuses[key] ?? key,
          icon: <span aria-hidden className={cn('size-2 flex-none rounded-full', projectStatusColors(key).dotColor)} />,
        }
      case 'priority':
        return { label: priorities[key] ?? key, icon: <PriorityIcon priority={key} /> }
      case 'folder': {
        // `NONE` matches no folder, so it ends up with the label and icon for no folder. The same
        // happens to a key whose folder isn't in the list.
        const folder = folders.find(({ id }) => id === key)
        const Icon = folder ? Folder : FolderMinus
        return { label: folder?.name ?? labels.noFolder, icon: <Icon size={14} className="flex-none" /> }
      }
      case 'lead': {
        // Splits at the first colon only, because the capturing group keeps the whole rest:
        // `agent:a:b` gives `agent` and `a:b`, where a plain split would cut the id to `a`. The
        // defaults cover a key without a colon.
        const [type = '', id = ''] = key.split(/:(.*)/s)
        // Must come before the name lookup, because `none` has no colon and would be looked up as
        // a type with an empty id.
        if (key === NONE) return { label: t(($) => $.lead.no_lead), icon: <NoLead /> }
        return {
          label: getActorName(type, id),
          icon: <ActorAvatar actorType={type as ActorType} actorId={id} size="xs" profileLink={false} />,
        }
      }
    }
  }
}
