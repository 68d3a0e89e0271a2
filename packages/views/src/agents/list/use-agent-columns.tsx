import type { AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useMemo } from 'react'
import { CollectionEmptyValue } from '../../layout/collection-list/collection-cells.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { AccessCell, LastActiveCell, NameCell, OwnerCell, RuntimeCell, StatusCell } from './agent-cells.tsx'

/** `areRunsKnown` is false while the numbers of runs are loading, or if they couldn't be loaded. */
export function useAgentColumns(areRunsKnown: boolean): CollectionColumn<AgentListRow>[] {
  const { t } = useT('agents')
  const locale = useLocale()
  return useMemo(() => {
    const [dateFormat, numberFormat] = [new Intl.DateTimeFormat(locale), new Intl.NumberFormat(locale)]
    return [
      {
        key: 'name',
        header: t(($) => $.columns.agent),
        sortKey: 'name',
        cell: (row) => <NameCell row={row} />,
      },
      {
        key: 'status',
        header: t(($) => $.columns.status),
        width: 136,
        core: true,
        hideable: true,
        cell: (row) => <StatusCell row={row} />,
      },
      {
        key: 'owner',
        header: t(($) => $.columns.owner),
        width: 132,
        hideable: true,
        cell: (row) => <OwnerCell row={row} />,
      },
      {
        key: 'access',
        header: t(($) => $.columns.access),
        width: 120,
        hideable: true,
        cell: (row) => <AccessCell row={row} />,
      },
      {
        key: 'runtime',
        header: t(($) => $.columns.runtime),
        width: 152,
        hideable: true,
        cell: (row) => <RuntimeCell row={row} />,
      },
      {
        key: 'model',
        header: t(($) => $.columns.model),
        width: 140,
        hideable: true,
        cell: ({ agent: { model } }) =>
          model ? (
            <DeferredTooltip
              content={model}
              shouldOpen={clipsContent}
              trigger={<span className="block truncate">{model}</span>}
            />
          ) : (
            <CollectionEmptyValue />
          ),
      },
      {
        key: 'lastActive',
        header: t(($) => $.columns.last_active),
        width: 104,
        sortKey: 'lastActive',
        hideable: true,
        cell: (row) => (areRunsKnown ? <LastActiveCell row={row} /> : <CollectionEmptyValue />),
      },
      {
        key: 'runs',
        header: t(($) => $.columns.runs),
        width: 48,
        sortKey: 'runs',
        hideable: true,
        align: 'end',
        className: 'font-mono tabular-nums',
        cell: ({ runCount }) => (areRunsKnown ? numberFormat.format(runCount) : <CollectionEmptyValue />),
      },
      {
        key: 'created',
        header: t(($) => $.columns.created),
        width: 104,
        sortKey: 'created',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ agent: { created_at } }) => {
          const time = Date.parse(created_at ?? '')
          return Number.isNaN(time) ? <CollectionEmptyValue /> : dateFormat.format(time)
        },
      },
    ]
  }, [t, locale, areRunsKnown])
}
