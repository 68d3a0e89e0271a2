import { filterIssues, type ActiveIssueFilters } from '@quorvel/core/issues/filters/apply-issue-filters.ts'
import type { IssueFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import { advancedFilterUsesField } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueRelationContext } from '@quorvel/core/issues/filters/match-dimensions.ts'
import { childIssueProgressOptions, type ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { IssueGroupBranches } from '@quorvel/core/issues/surface/branches/use-issue-group-branches.ts'
import type { IssueStatusBranches } from '@quorvel/core/issues/surface/branches/use-issue-status-branches.ts'
import {
  filterDependencyState,
  type FilterDependency,
  type FilterSource,
} from '@quorvel/core/issues/surface/filter-dependency.ts'
import { issueSurfaceGanttOptions } from '@quorvel/core/issues/surface/gantt-options.ts'
import type { IssueSurfaceQueryPlan } from '@quorvel/core/issues/surface/query-plan.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import type { TableExportLookups } from '../views/surface-view-props.ts'
import { ganttCanvasRows } from './gantt-canvas-rows.ts'

export interface IssueSurfaceDataInput {
  wsId: string
  queryPlan: IssueSurfaceQueryPlan
  projectId: string | undefined
  usesGantt: boolean
  usesTable: boolean
  serverStatusBranches: IssueStatusBranches
  serverGroupBranches: IssueGroupBranches
  ganttShowCompleted: boolean
  loadProjects: boolean
  /** The active filters. The object keeps its identity until a filter changes. */
  filters: IssueFilterFields & { showSubIssues: boolean }
  workingIssueIDs?: ReadonlySet<string>
  activeIssueIDs?: ReadonlySet<string>
  unreadIssueIDs?: ReadonlySet<string>
  relationContext?: IssueRelationContext
  relationSources: readonly FilterSource[]
  statusDependency: FilterDependency
  today: string
}

export interface IssueSurfaceData {
  surfaceIssues: readonly Issue[]
  issues: readonly Issue[]
  swimlaneIssues: readonly Issue[]
  filteredGanttIssues: readonly Issue[]
  ganttWorkingScopeIssues?: readonly Issue[]
  activeFilters: ActiveIssueFilters
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  resolveTableExportLookups: (needs: { projects: boolean; childProgress: boolean }) => Promise<TableExportLookups>
  isLoading: boolean
  isRefreshing: boolean
  isEmpty: boolean
  projectCatalogDependency: FilterDependency
  relationDependency: FilterDependency
  /** The loading state of the Gantt chart, which loads all its issues in one request. */
  ganttDependency: FilterDependency
}

const noIssues: readonly Issue[] = []
const noProgress: ReadonlyMap<string, ChildProgress> = new Map()
const projectsById = (projects: readonly Project[] = []) => new Map(projects.map((project) => [project.id, project]))

/** Computes the rows of each view from the loaded issues, and whether data for them is missing. */
export function useIssueSurfaceData({
  wsId: ws,
  queryPlan,
  projectId,
  usesGantt,
  usesTable,
  serverStatusBranches,
  serverGroupBranches,
  ganttShowCompleted,
  loadProjects,
  filters,
  workingIssueIDs,
  activeIssueIDs,
  unreadIssueIDs,
  relationContext,
  relationSources,
  statusDependency,
  today,
}: IssueSurfaceDataInput): IssueSurfaceData {
  const gantt = useQuery(issueSurfaceGanttOptions(usesGantt ? ws : '', projectId ?? '', queryPlan))
  const filtersHere = !usesTable && (usesGantt || !serverStatusBranches.enabled)
  const filtersByProjectStatus =
    filtersHere &&
    (filters.projectStatusFilters.length > 0 || advancedFilterUsesField(filters.advancedFilter, 'projectStatus'))
  const usesProjects = loadProjects || filtersByProjectStatus
  const projects = useQuery({ ...projectListOptions(ws), enabled: ws !== '' && usesProjects })
  const { data: progress, refetch: readProgress } = useQuery(childIssueProgressOptions(ws))
  const projectList = usesProjects ? projects.data?.projects : undefined
  const projectMap = useMemo(() => projectsById(projectList), [projectList])

  const projectCatalogDependency = filterDependencyState(filtersByProjectStatus, [projects])
  const relationDependency = filterDependencyState(filtersHere, relationSources)

  const activeFilters = useMemo((): ActiveIssueFilters => {
    return {
      ...omit(filters, ['statusFilters']),
      runningIssueIds: workingIssueIDs,
      activeIssueIds: activeIssueIDs,
      unreadIssueIds: unreadIssueIDs,
      projectStatusById: projectList && new Map(projectList.map(({ id, status }) => [id, status])),
      relationContext,
      today,
    }
  }, [filters, workingIssueIDs, activeIssueIDs, unreadIssueIDs, projectList, relationContext, today])

  const loaded = serverStatusBranches.enabled ? serverStatusBranches.issues : serverGroupBranches.issues
  const surfaceIssues = usesGantt ? (gantt.data ?? noIssues) : usesTable ? noIssues : loaded
  const { statusFilters } = filters
  const issues = useMemo(
    () => (filtersHere ? filterIssues(surfaceIssues, { ...activeFilters, statusFilters }) : surfaceIssues),
    [filtersHere, surfaceIssues, activeFilters, statusFilters],
  )
  const swimlaneIssues = useMemo(
    () => (filtersHere ? filterIssues(surfaceIssues, activeFilters) : surfaceIssues),
    [filtersHere, surfaceIssues, activeFilters],
  )
  const filteredGanttIssues = useMemo(
    () => (usesGantt ? ganttCanvasRows(issues, ganttShowCompleted) : noIssues),
    [usesGantt, issues, ganttShowCompleted],
  )
  const ganttWorkingScopeIssues = useMemo(() => {
    if (!usesGantt) return undefined
    const working = { ...activeFilters, statusFilters, agentRunningFilter: true, agentIdleFilter: false }
    return ganttCanvasRows(filterIssues(surfaceIssues, working), ganttShowCompleted)
  }, [usesGantt, surfaceIssues, activeFilters, statusFilters, ganttShowCompleted])

  const { refetch: readProjects } = projects
  const resolveTableExportLookups = useCallback<IssueSurfaceData['resolveTableExportLookups']>(
    async (needs) => {
      const [fresh, counted] = await Promise.all([
        needs.projects ? readProjects() : undefined,
        needs.childProgress ? readProgress() : undefined,
      ])
      const failure = fresh?.error ?? counted?.error
      if (failure) throw failure
      if (fresh && !fresh.data) throw new Error('Failed to load project data for export')
      if (counted && !counted.data) throw new Error('Failed to load child progress for export')
      return {
        projectMap: fresh ? projectsById(fresh.data?.projects) : projectMap,
        childProgressMap: counted?.data ?? progress ?? noProgress,
      }
    },
    [readProjects, readProgress, projectMap, progress],
  )

  const dependencies = [statusDependency, projectCatalogDependency, relationDependency]
  const branches = serverGroupBranches.enabled ? serverGroupBranches : serverStatusBranches
  const isLoading =
    dependencies.some(({ pending }) => pending) ||
    (usesGantt ? gantt.isPending : branches.enabled && branches.isLoading)
  const hasNone = serverStatusBranches.enabled
    ? serverStatusBranches.isTotalKnown && serverStatusBranches.total === 0
    : serverGroupBranches.enabled && !serverGroupBranches.isError && serverGroupBranches.total === 0
  return {
    surfaceIssues,
    issues,
    swimlaneIssues,
    filteredGanttIssues,
    ganttWorkingScopeIssues,
    activeFilters,
    childProgressMap: progress ?? noProgress,
    projectMap,
    resolveTableExportLookups,
    isLoading,
    isRefreshing: branches.isRefreshing,
    isEmpty: !isLoading && !dependencies.some(({ error }) => error) && !usesGantt && !usesTable && hasNone,
    projectCatalogDependency,
    relationDependency,
    ganttDependency: filterDependencyState(usesGantt, [gantt]),
  }
}
