import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import {
  autopilotsInScope,
  countAutopilotScopes,
  filterAutopilots,
  sortAutopilots,
} from '@quorvel/core/autopilots/autopilot-list.ts'
import { autopilotListOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import {
  AUTOPILOT_SCOPES,
  useAutopilotsViewStore,
  type AutopilotScope,
} from '@quorvel/core/autopilots/autopilot-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { CollectionCreateButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionPage } from '../../layout/collection-list/collection-page.tsx'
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
  const { takesWork } = useActorName()
  const scoped = useMemo(
    () =>
      // The server still reports a next run for an archived assignee, but skips it.
      autopilotsInScope(all, scope).map((row) =>
        takesWork(row.assignee_type, row.assignee_id) === false ? { ...row, next_run_at: null } : row,
      ),
    [all, scope, takesWork],
  )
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
  const [creating, setCreating] = useState<{ template?: AutopilotTemplate | undefined }>()
  const create = (template?: AutopilotTemplate) => setCreating({ template })
  useCreateFromAddress(create)

  const nameOfScope = (name: AutopilotScope) =>
    name === 'all' ? ofLayout(($) => $.panels.autopilots.all) : t(($) => $.status[name])
  return (
    <CollectionPage
      icon={AutopilotIcon}
      scopes={{
        value: scope,
        options: AUTOPILOT_SCOPES.map((value) => ({ value, label: nameOfScope(value), count: counts[value] })),
        onChange: view.setScope,
      }}
      view={view}
      filterMenu={<AutopilotFilterMenu filters={view.filters} onToggleFilter={view.toggleFilter} allRows={scoped} />}
      createButton={<CollectionCreateButton label={t(($) => $.page.new_autopilot)} onClick={() => create()} />}
      query={query}
      failure={{ retryLabel: t(($) => $.page.retry) }}
      intro={isEmpty && <AutopilotsIntro onCreate={create} />}
      list={{
        columns,
        rows,
        getRowId: ({ id }) => id,
        getRowHref: ({ id }) => paths.autopilotDetail(id),
        getRowTitle: ({ title }) => title,
        rowMenu: (row) => <AutopilotRowActions row={row} />,
        scrollKey: 'autopilots',
      }}
      noMatches={() => ({ title: t(($) => $.page.no_matches) })}
      batchToolbar={(selected, onClear) => <AutopilotBatchToolbar rows={selected} onClear={onClear} />}
    >
      {/* The dialog is outside the introduction, which unmounts when the first autopilot is created. The dialog must
          stay open to show the webhook's URL. */}
      {creating && <CreateDialog template={creating.template} onClose={() => setCreating(undefined)} />}
    </CollectionPage>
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
