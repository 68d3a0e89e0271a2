import { buildActorNameResolver } from '@quorvel/core/actors/actor-names.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import { IssueTableExportIntegrityError } from '@quorvel/core/issues/surface/export-table-issues.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { issuePullRequestSummariesOptions } from '@quorvel/core/source-control/issue-pull-requests.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useIssueSurfaceSelectionApi } from '../../surface/context/selection.tsx'
import { useViewStoreApi } from '../../surface/context/view-store.tsx'
import type { TableViewProps } from '../../surface/views/surface-view-props.ts'
import type { TableViewMeta } from '../table-view-meta.ts'
import { buildIssueTableCsv } from './build-issue-table-csv.ts'
import { exportedValue } from './export-columns.ts'
import { loadSelectedIssues } from './load-selected-issues.ts'

export type ExportMode = 'all' | 'selected'

interface TableExportInput extends Pick<TableViewProps, 'exportIssues' | 'resolveExportLookups'> {
  meta: TableViewMeta
  /** The loaded issues in table order. */
  loaded: readonly Issue[]
}

/** Exports the whole table or the selected rows as a file. */
export function useTableExport({ meta, loaded, exportIssues, resolveExportLookups }: TableExportInput) {
  const ws = useWorkspaceId()
  const cache = useQueryClient()
  const view = useViewStoreApi()
  const selection = useIssueSurfaceSelectionApi()
  const [running, setRunning] = useState<ExportMode | null>(null)
  const { columnLabel, statusLabel, page } = meta
  const { t } = page
  const failureText = useFailureText()

  async function gather(mode: ExportMode) {
    const shown = view.getState().tableColumns.map(({ key }) => key)
    const hasProperties = shown.some((key) => propertyIdFromViewKey(key) !== null)
    const { properties } = hasProperties ? await cache.ensureQueryData(propertyListOptions(ws)) : { properties: [] }
    const propertyById = new Map(properties.map((property) => [property.id, property]))
    const propertyOf = (key: string) => propertyById.get(propertyIdFromViewKey(key) ?? '')
    const keys = shown.filter((key) => propertyIdFromViewKey(key) === null || propertyOf(key))

    const { selectedIds } = selection.getState()
    const shows = (key: string) => keys.includes(key)
    const namesActors =
      shows('assignee') || shows('creator') || keys.some((key) => propertyOf(key)?.type.endsWith('actor'))
    const [issues, lookups, nameOf, pullRequests] = await Promise.all([
      mode === 'all' ? exportIssues() : loadSelectedIssues(selectedIds, loaded),
      resolveExportLookups({ projects: shows('project'), childProgress: shows('child_progress') }),
      namesActors ? loadActorNames(cache, ws) : page.getActorName,
      shows('pull_requests') ? cache.ensureQueryData(issuePullRequestSummariesOptions(ws)) : {},
    ])
    const facts = { ...lookups, t, statusLabel, nameOf, pullRequests, propertyById }
    return {
      csv: buildIssueTableCsv(
        keys.map((key) => propertyOf(key)?.name ?? columnLabel(key)),
        issues.map((issue) => keys.map((key) => exportedValue(key, issue, facts))),
      ),
      count: issues.length,
      missing: mode === 'all' ? 0 : selectedIds.size - issues.length,
    }
  }

  async function handleExport(mode: ExportMode): Promise<void> {
    setRunning(mode)
    try {
      const { csv, count, missing } = await gather(mode)
      const today = new Date().toISOString().slice(0, 10)
      download(csv, `${mode === 'all' ? 'issues' : 'issues-selected'}-${today}.csv`)
      const description = missing > 0 ? t(($) => $.table.export_missing, { count: missing }) : undefined
      toast.success(
        t(($) => $.table.export_success, { count }),
        { description },
      )
    } catch (error) {
      const failed = t(($) => $.table.export_failed)
      toast.error(error instanceof IssueTableExportIntegrityError ? failed : failureText(error, failed))
    } finally {
      setRunning(null)
    }
  }
  return { running, handleExport }
}

/** Loads the names of members, agents and squads, which may not be in the cache yet. */
async function loadActorNames(cache: QueryClient, ws: string) {
  const [members, agents, squads] = await Promise.all([
    cache.ensureQueryData(memberListOptions(ws)),
    cache.ensureQueryData(agentListOptions(ws)),
    cache.ensureQueryData(squadListOptions(ws)),
  ])
  return buildActorNameResolver({ members, agents, squads })
}

function download(text: string, name: string): void {
  // The byte order mark makes spreadsheet programs read the file as UTF-8.
  const address = URL.createObjectURL(new Blob(['\uFEFF', text], { type: 'text/csv;charset=utf-8' }))
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  URL.revokeObjectURL(address)
}
