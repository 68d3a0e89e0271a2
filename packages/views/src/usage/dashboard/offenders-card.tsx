/*
 * Ranks agents or squads by failed runs or by failure rate, with bars that are split by failure
 * class. `OffendersCard` sorts the rows of the chosen group and cuts them to the top ones.
 * `subjectOf` then turns each listed row into an id, a name and a link, so that `AgentFailureItem`
 * can draw agents and squads alike. The sort key and the grouping are state of the card, and the
 * caller only decides whether squads are offered.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { isSyntheticSquadRow } from '@quorvel/core/usage/agent-usage.ts'
import { FAILURE_CLASSES } from '@quorvel/core/usage/failure-classes.ts'
import {
  hasRateSample,
  RATE_SAMPLE_RUNS,
  sortAgentFailures,
  sortSquadFailures,
  type AgentFailureRow,
  type FailureFigures,
  type FailureSortKey,
  type SquadFailureRow,
} from '@quorvel/core/usage/run-failures.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { useState } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { FAILURE_CLASS_COLOR, formatRate, useFailureClassLabel } from '../charts/chart-config.ts'
import { DashboardCard } from './dashboard-card.tsx'
import { GroupBySwitch, type GroupBy } from './group-by-switch.tsx'
import { RankedBar, RankedList, RankedRow, useTopRows, type RankedColumn } from './ranked-list.tsx'

/**
 * Also given to the text of the button that folds the list, so that it names the real limit.
 */
export const TOP_OFFENDER_LIMIT = 8

export interface OffendersCardProps {
  agentRows: readonly AgentFailureRow[]
  squadRows?: readonly SquadFailureRow[]
  agents: readonly { id: string; name: string }[]
  squads?: readonly Pick<Squad, 'id' | 'name'>[]
  allowSquadGrouping?: boolean
}

/** Lists the agents or squads with the most failed runs. */
export function OffendersCard({
  agentRows,
  squadRows = [],
  agents,
  squads = [],
  allowSquadGrouping = false,
}: OffendersCardProps) {
  const { t } = useT('usage')
  const paths = useWorkspacePaths()
  const [sortKey, setSortKey] = useState<FailureSortKey>('failed')
  const [chosenGroup, setGroupBy] = useState<GroupBy>('agent')
  // The choice is kept while squads aren't allowed, but agents are shown. It applies again once
  // they are allowed.
  const bySquad = allowSquadGrouping && chosenGroup === 'squad'
  const rows: readonly (AgentFailureRow | SquadFailureRow)[] = bySquad
    ? sortSquadFailures(squadRows, sortKey)
    : sortAgentFailures(agentRows, sortKey)
  const { listed, showsAll, canFold, toggle, fold } = useTopRows(rows, TOP_OFFENDER_LIMIT)
  const title = bySquad ? t(($) => $.errors.by_squad) : t(($) => $.errors.by_agent)
  // The keys must match those of `figures` in `AgentFailureItem`, which looks up its cells by
  // them. `total` is a column but not a sort option.
  const columns: RankedColumn[] = [
    { key: 'failed', label: t(($) => $.errors.header_failed) },
    { key: 'total', label: t(($) => $.errors.header_runs) },
    { key: 'rate', label: t(($) => $.errors.header_rate) },
  ]

  function subjectOf(row: AgentFailureRow | SquadFailureRow) {
    if ('agentId' in row) {
      const agent = agents.find(({ id }) => id === row.agentId)
      // An agent that isn't found has no name but still a link. The item needs both to render a
      // link, so it shows plain text instead.
      return { id: row.agentId, name: agent?.name, href: `${paths.agentDetail(row.agentId)}?view=overview` }
    }
    // Checked before the search, because deleted squads share a label and have no page to link to.
    if (isSyntheticSquadRow(row))
      return { id: row.squadId, name: t(($) => $.leaderboard.deleted_squads), isItalic: true }
    const squad = squads.find(({ id }) => id === row.squadId)
    return { id: row.squadId, name: squad?.name, href: paths.squadDetail(row.squadId) }
  }

  return (
    <DashboardCard
      title={
        <>
          {title}
          {allowSquadGrouping && (
            <GroupBySwitch
              value={chosenGroup}
              onChange={(next) => {
                // Both groupings use the same fold state. Without this, an expanded list of agents
                // would lead to an expanded list of squads.
                fold()
                setGroupBy(next)
              }}
            />
          )}
        </>
      }
      controls={
        <>
          <Segmented
            label={t(($) => $.errors.sort_label)}
            value={sortKey}
            onChange={setSortKey}
            options={[
              { value: 'failed', label: t(($) => $.errors.sort_failed) },
              { value: 'rate', label: t(($) => $.errors.sort_rate) },
            ]}
          />
          {canFold && (
            <Button variant="ghost" size="xs" onClick={toggle}>
              {showsAll
                ? t(($) => $.errors.show_less, { count: TOP_OFFENDER_LIMIT })
                : t(($) => $.errors.show_all, { count: rows.length })}
            </Button>
          )}
        </>
      }
    >
      <RankedList
        name={title}
        subject={bySquad ? t(($) => $.leaderboard.header_squad) : t(($) => $.errors.header_agent)}
        columns={columns}
        sortKey={sortKey}
        hideHeader={rows.length === 0}
      >
        {listed.map((row) => {
          // The id only serves as the key, so it is taken out before the rest is spread. The bars
          // are measured against the first row's value in the sorted column, so their scale
          // changes with the sort key.
          const { id, ...subject } = subjectOf(row)
          return (
            <AgentFailureItem
              key={id}
              row={row}
              {...subject}
              maxValue={rows[0]?.[sortKey] ?? 0}
              sortKey={sortKey}
              columns={columns}
            />
          )
        })}
      </RankedList>
    </DashboardCard>
  )
}

interface AgentFailureItemProps {
  /**
   * Just the figures, without an id, so that rows of agents and squads both fit.
   */
  row: FailureFigures
  /** Undefined if the agent or squad was deleted, or if the user can't see it. */
  name?: string
  href?: string
  isItalic?: boolean
  maxValue: number
  sortKey: FailureSortKey
  columns: readonly RankedColumn[]
}

function AgentFailureItem({ row, name, href, isItalic = false, maxValue, sortKey, columns }: AgentFailureItemProps) {
  const { t } = useT('usage')
  const labelOf = useFailureClassLabel()
  const { failed, total, classes } = row
  // Filters the fixed list instead of reading the keys of `classes`, so that the segments have the
  // same order in each row. Classes without failures get neither a segment nor a part of the
  // label.
  const present = FAILURE_CLASSES.filter((failureClass) => classes[failureClass] > 0)
  // The rate is formatted for its cell here, while the bar uses the number in the row.
  const figures: Record<string, number | string> = { failed, total, rate: formatRate(failed, total) }
  // A segment's width is its share of the failed runs, not of all runs: with 8 failed, a class
  // with 6 takes 75% of the bar and one with 2 takes 25%. This also holds when sorting by rate,
  // which only changes the value of the bar as a whole. A rate from too few runs is still shown,
  // but muted and with a title that gives the number of runs needed.
  return (
    <RankedRow
      identity={
        name && href ? (
          <AppLink href={href} newTabTitle={name} className="truncate hover:underline">
            {name}
          </AppLink>
        ) : (
          <span className={cn('truncate', (isItalic || !name) && 'text-muted-foreground italic')}>
            {name ?? t(($) => $.errors.other_agents)}
          </span>
        )
      }
      bar={
        <RankedBar
          value={row[sortKey]}
          max={maxValue}
          label={present.map((failureClass) => `${labelOf(failureClass)} ${classes[failureClass]}`).join(' · ')}
        >
          {present.map((failureClass) => (
            <span
              key={failureClass}
              style={{
                width: `${(classes[failureClass] / failed) * 100}%`,
                background: FAILURE_CLASS_COLOR[failureClass],
              }}
            />
          ))}
        </RankedBar>
      }
      columns={columns}
      sortKey={sortKey}
      valueOf={({ key }) =>
        key === 'rate' && !hasRateSample(row) ? (
          <span
            className="font-normal text-muted-foreground"
            title={t(($) => $.errors.low_sample, { count: RATE_SAMPLE_RUNS })}
          >
            {figures[key]}
          </span>
        ) : (
          figures[key]
        )
      }
    />
  )
}
