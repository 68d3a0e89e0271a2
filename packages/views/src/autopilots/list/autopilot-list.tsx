import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import {
  autopilotsInScope,
  countAutopilotScopes,
  filterAutopilots,
  sortAutopilots,
} from '@quorvel/core/autopilots/autopilot-list.ts'
import { autopilotListOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { AUTOPILOT_SCOPES, useAutopilotsViewStore } from '@quorvel/core/autopilots/autopilot-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { CollectionDisplayMenu } from '../../layout/collection-list/collection-display-menu.tsx'
import { countActiveFilterDimensions } from '../../layout/collection-list/collection-filter-menu.tsx'
import {
  CollectionCreateButton,
  CollectionResetButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import { CollectionPageHeader, CollectionScopeItems } from '../../layout/collection-list/collection-page-header.tsx'
import { LoadFailed, CollectionNoMatches } from '../../layout/collection-list/collection-page-state.tsx'
import { viewSort } from '../../layout/collection-list/view-sort.ts'
import { AutopilotIcon } from '../autopilot-display.tsx'
import type { AutopilotTemplate } from '../autopilot-templates.ts'
import { AutopilotDialog } from '../dialog/autopilot-dialog.tsx'
import { AutopilotBatchToolbar } from './autopilot-batch-toolbar.tsx'
import { AutopilotFilterMenu } from './autopilot-filter-menu.tsx'
import { AutopilotRowActions } from './autopilot-row-actions.tsx'
import { AutopilotsIntro } from './autopilots-intro.tsx'
import { useAutopilotColumns } from './use-autopilot-columns.tsx'
import { useCreateFromAddress } from './use-create-from-address.ts'

const none: Autopilot[] = []

function useAutopilotRows() {
  const query = useQuery(autopilotListOptions(useWorkspaceId()))
  const view = useAutopilotsViewStore()
  const { filters, sortField, sortDirection } = view
  const { data: all = none } = query
  // Falls back to all autopilots if the stored scope is unknown. It may have been stored by another version of the
  // application.
  const scope = AUTOPILOT_SCOPES.find((name) => name === view.scope) ?? 'all'
  const counts = useMemo(() => countAutopilotScopes(all), [all])
  const scoped = useMemo(() => autopilotsInScope(all, scope), [all, scope])
  const rows = useMemo(
    () => sortAutopilots(filterAutopilots(scoped, filters), sortField, sortDirection),
    [scoped, filters, sortField, sortDirection],
  )
  return { query, view, scope, counts, scoped, rows, isEmpty: query.isSuccess && all.length === 0 }
}

/** The list of the workspace's autopilots. */
export function AutopilotList() {
  const { t } = useT('autopilots')
  const { t: ofLayout } = useT('layout')
  const paths = useWorkspacePaths()
  const { query, view, scope, counts, scoped, rows, isEmpty } = useAutopilotRows()
  const columns = useAutopilotColumns()
  const [selectedIds, setSelectedIds] = useState<Set<string>>(() => new Set())
  const [creating, setCreating] = useState<{ template?: AutopilotTemplate | undefined }>()
  const create = (template?: AutopilotTemplate) => setCreating({ template })
  useCreateFromAddress(create)

  const scopes = AUTOPILOT_SCOPES.map((value) => ({
    value,
    label: value === 'all' ? ofLayout(($) => $.panels.autopilots.all) : t(($) => $.status[value]),
    count: counts[value],
  }))
  const title = scopes.find(({ value }) => value === scope)!.label
  const hasFilters = countActiveFilterDimensions(view.filters) > 0
  const sort = viewSort(view)

  return (
    <div className="relative flex h-full flex-col">
      <CollectionPageHeader
        icon={AutopilotIcon}
        title={title}
        menu={<CollectionScopeItems value={scope} options={scopes} onChange={view.setScope} />}
        tools={
          <>
            <AutopilotFilterMenu filters={view.filters} onToggleFilter={view.toggleFilter} allRows={scoped} />
            {hasFilters && <CollectionResetButton onClick={view.clearFilters} />}
          </>
        }
        actions={
          <>
            <CollectionDisplayMenu
              columns={columns}
              hiddenColumns={view.hiddenColumns}
              onToggleColumn={view.toggleColumn}
              sort={sort}
            />
            <CollectionCreateButton label={t(($) => $.page.new_autopilot)} onClick={() => create()} />
          </>
        }
      />
      {query.isError && !query.data ? (
        <ListFailure error={query.error} onRetry={() => void query.refetch()} />
      ) : isEmpty ? (
        <AutopilotsIntro onCreate={create} />
      ) : (
        <CollectionList
          label={title}
          columns={columns}
          hiddenColumns={view.hiddenColumns}
          rows={rows}
          loading={query.isPending}
          getRowId={({ id }) => id}
          getRowHref={({ id }) => paths.autopilotDetail(id)}
          getRowTitle={(row) => row.title}
          rowMenu={(row) => <AutopilotRowActions row={row} />}
          sort={sort}
          selection={{ selectedIds, onChange: setSelectedIds, getLabel: (row) => row.title }}
          scrollKey="autopilots"
          empty={
            <CollectionNoMatches
              title={t(($) => $.page.no_matches)}
              hasFilters={hasFilters}
              onReset={view.clearFilters}
            />
          }
        />
      )}
      <AutopilotBatchToolbar
        rows={rows.filter(({ id }) => selectedIds.has(id))}
        onClear={() => setSelectedIds(new Set())}
      />
      {/* The dialog is outside the introduction, which unmounts when the first autopilot is created. The dialog must
          stay open to show the webhook's URL. */}
      {creating && <CreateDialog template={creating.template} onClose={() => setCreating(undefined)} />}
    </div>
  )
}

function ListFailure({ error, onRetry }: { error: Error; onRetry: () => void }) {
  const { t } = useT('autopilots')
  const failureText = useFailureText()
  return (
    <LoadFailed
      className="flex-1"
      title={failureText(error, String(error))}
      retryLabel={t(($) => $.page.retry)}
      onRetry={onRetry}
    />
  )
}

function CreateDialog({ template, onClose }: { template: AutopilotTemplate | undefined; onClose: () => void }) {
  const { t } = useT('autopilots')
  return (
    <AutopilotDialog
      mode="create"
      open
      onOpenChange={(open) => !open && onClose()}
      {...(template && {
        initial: { title: t(($) => $.templates[template.id].title), description: template.prompt },
        initialSchedule: template.schedule,
      })}
    />
  )
}
