/*
 * Ranks agents or squads by tokens, cost, time or tasks, with a bar for the chosen metric and a
 * column for each of the four. `Leaderboard` sorts the rows, picks the active grouping, cuts the
 * list to its top rows and gives the listed rows a common maximum, so that their bars can be
 * compared. A squad can be opened to show its members, which reuse the agent row but are measured
 * against their squad. The sort key and the open squads are state here, while the grouping belongs
 * to the caller.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { toggledInSet } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import {
  DELETED_AGENTS_ROW_ID,
  isSyntheticAgentRow,
  isSyntheticSquadRow,
  type AgentDashboardRow,
  type SquadDashboardRow,
} from '@quorvel/core/usage/agent-usage.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { ChevronDown, ChevronRight, EyeOff, Trash2, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { formatTokens } from '../format-usage.ts'
import { DashboardCard } from './dashboard-card.tsx'
import { GroupBySwitch, type GroupBy } from './group-by-switch.tsx'
import { RankedBar, RankedList, RankedRow, useTopRows, type RankedColumn } from './ranked-list.tsx'

/**
 * Used for the cut and for the text of the button that folds the list, so that the two agree.
 */
export const LEADERBOARD_LIMIT = 10

/** The field for each sort option, which is also shown in its column. */
const SORT_METRIC = { tokens: 'tokens', cost: 'cost', time: 'seconds', tasks: 'taskCount' } as const
/**
 * A new option also needs a `header_` translation, from which its column and sort button get their
 * label.
 */
export type SortKey = keyof typeof SORT_METRIC
/**
 * `Object.keys` keeps the order in which the fields are written, so that order is also the one of
 * the columns and sort buttons. The cast is needed because it is typed to return strings.
 */
const sortKeys = Object.keys(SORT_METRIC) as SortKey[]

/**
 * The figures without the id, so that sorting and formatting work for squads as well as for
 * agents.
 */
type Totals = Omit<AgentDashboardRow, 'agentId'>
type BoardSquad = Pick<Squad, 'id' | 'name' | 'avatar_url' | 'leader_id'>

export interface LeaderboardProps {
  rows: readonly AgentDashboardRow[]
  agents: readonly { id: string; name: string }[]
  /**
   * Only affects the caption; no row is added or removed because of it.
   */
  deletedAgentCount: number
  lessThanMinuteLabel: string
  squadRows?: readonly SquadDashboardRow[]
  squads?: readonly BoardSquad[]
  groupBy?: GroupBy
  /** If undefined, the rows are grouped by agent and can't be switched. */
  onGroupByChange?: (groupBy: GroupBy) => void
  /** The squad by which the page is filtered. */
  selectedSquad?: BoardSquad
}

/**
 * Sorts a copy, since the rows are read-only props. The highest value comes first, and rows with
 * equal values keep their order. For `time`, for example, it compares `seconds`.
 */
const sortRows = <Row extends Totals>(rows: readonly Row[], key: SortKey): Row[] =>
  rows.toSorted((a, b) => b[SORT_METRIC[key]] - a[SORT_METRIC[key]])

/** Returns an explanation of what the numbers in a row don't include. */
function useCoverageText() {
  const { t } = useT('usage')
  return ({ unreportedTaskCount: count, hasReportedUsage, hasUsageTotals }: Totals): string | undefined => {
    // Usage has been reported, but its totals aren't available yet.
    const isPending = hasReportedUsage && !hasUsageTotals
    // Unreported tasks come first, and their text has a variant for pending totals, so one
    // subtitle covers both. Two unreported tasks with pending totals give
    // `usage_unreported_pending` with a count of 2; with neither, there is no text.
    if (count > 0)
      return isPending
        ? t(($) => $.leaderboard.usage_unreported_pending, { count })
        : t(($) => $.leaderboard.usage_unreported, { count })
    return isPending ? t(($) => $.leaderboard.usage_totals_pending) : undefined
  }
}

/**
 * Time and tasks are returned first, because they don't depend on reported usage. The checks below
 * concern tokens and cost.
 */
function figureText(row: Totals, key: SortKey, lessThanMinuteLabel: string): string {
  if (key === 'time') return formatDuration(row.seconds, lessThanMinuteLabel)
  if (key === 'tasks') return String(row.taskCount)
  // A dash, because a zero would look like a measured value.
  if (!row.hasUsageTotals) return '—'
  // Tasks without a report may have used more, so the figure is a lower bound. A cost of 1.5 with
  // one unreported task becomes ≥$1.50.
  const atLeast = row.unreportedTaskCount > 0 ? '≥' : ''
  return atLeast + (key === 'tokens' ? formatTokens(row.tokens) : `$${row.cost.toFixed(2)}`)
}

/**
 * Replaces the avatar in rows that don't stand for a single agent or squad.
 */
const SyntheticIcon = ({ icon: Icon }: { icon: LucideIcon }) => (
  <span className="grid size-6 flex-none place-items-center rounded-full bg-muted text-muted-foreground">
    <Icon className="size-3.5" />
  </span>
)

/**
 * Without a text, nothing is rendered, not even an empty line.
 */
const Subtitle = ({ text }: { text: string | undefined }) =>
  text && (
    <TruncatedTooltip content={text}>
      <span className="truncate text-caption text-muted-foreground">{text}</span>
    </TruncatedTooltip>
  )

/**
 * `min-w-0` lets the flex items become narrower than their text. Without it, long names would not
 * be truncated.
 */
const Named = ({ name, subtitle }: { name: ReactNode; subtitle: string | undefined }) => (
  <span className="flex min-w-0 flex-col">
    <span className="flex min-w-0 items-center gap-1.5">{name}</span>
    <Subtitle text={subtitle} />
  </span>
)

/** Shows the usage by agent or squad. */
export function Leaderboard({
  rows,
  agents,
  deletedAgentCount,
  lessThanMinuteLabel,
  squadRows = [],
  squads = [],
  groupBy = 'agent',
  onGroupByChange,
  selectedSquad,
}: LeaderboardProps) {
  const { t } = useT('usage')
  const [sortKey, setSortKey] = useState<SortKey>('tokens')
  // Kept here by id instead of in the rows, so that a squad is still open after its row was folded
  // away or moved by another sort.
  const [openSquads, setOpenSquads] = useState<ReadonlySet<string>>(new Set())
  // A page filtered by squad shows the members of that squad, so the rows are then agents even if
  // `groupBy` is `squad`.
  const canGroup = !selectedSquad && onGroupByChange !== undefined
  const bySquad = canGroup && groupBy === 'squad'
  const sortedAgents = sortRows(rows, sortKey)
  const sortedSquads = sortRows(squadRows, sortKey)
  const active: readonly (AgentDashboardRow | SquadDashboardRow)[] = bySquad ? sortedSquads : sortedAgents
  // Gets the rows after sorting, so that the cut is made in the order of the chosen metric.
  const { listed, showsAll, canFold, toggle, fold } = useTopRows(active, LEADERBOARD_LIMIT)
  const metric = SORT_METRIC[sortKey]
  // The highest value fills its bar. The 0 is for an empty list, for which `Math.max` would return
  // -Infinity.
  const maxValue = Math.max(0, ...active.map((row) => row[metric]))
  const columns = sortKeys.map((key) => ({ key, label: t(($) => $.leaderboard[`header_${key}`]) }))

  // Synthetic rows don't stand for one agent, so they aren't counted. With five rows, one of them
  // synthetic, and three deleted agents, the caption gets a count of 4 and a deleted count of 3.
  const agentCount = rows.filter((row) => !isSyntheticAgentRow(row)).length
  const caption = bySquad
    ? t(($) => $.leaderboard.squad_caption, { count: squadRows.filter((row) => !isSyntheticSquadRow(row)).length })
    : deletedAgentCount > 0
      ? t(($) => $.leaderboard.caption_with_deleted, { count: agentCount, deleted: deletedAgentCount })
      : t(($) => $.leaderboard.caption, { count: agentCount })

  // The props that both kinds of rows have in common.
  const figures = { columns, sortKey, lessThanMinuteLabel }
  // Returns undefined for an unknown agent, whose row then shows the id.
  const nameOf = (agentId: string) => agents.find(({ id }) => id === agentId)?.name

  // The rows are told apart by whether they have a `squadId`, so agent rows must not get such a
  // field. The empty text depends on the active grouping, not on both lists.
  return (
    <DashboardCard
      title={
        <>
          {selectedSquad ? (
            <>
              <ActorMark
                actorType="squad"
                actorId={selectedSquad.id}
                name={selectedSquad.name}
                avatarUrl={selectedSquad.avatar_url ?? null}
                size="sm"
              />
              {t(($) => $.leaderboard.squad_members_title, { name: selectedSquad.name })}
            </>
          ) : (
            t(($) => $.leaderboard.title)
          )}
          {canGroup && (
            <GroupBySwitch
              value={groupBy}
              onChange={(next) => {
                // Folds the list before the switch, so that the other ranking starts with its top
                // rows instead of taking over the expanded state.
                fold()
                onGroupByChange(next)
              }}
            />
          )}
        </>
      }
      controls={
        <>
          <Segmented
            label={t(($) => $.leaderboard.sort_label)}
            value={sortKey}
            onChange={setSortKey}
            options={columns.map(({ key, label }) => ({ value: key, label }))}
          />
          <span className="text-caption text-muted-foreground">{caption}</span>
          {canFold && (
            <Button variant="ghost" size="xs" onClick={toggle}>
              {showsAll
                ? t(($) => $.leaderboard.show_less, { count: LEADERBOARD_LIMIT })
                : t(($) => $.leaderboard.show_all)}
            </Button>
          )}
        </>
      }
    >
      {active.length === 0 ? (
        <p className="py-6 text-center text-muted-foreground">{t(($) => $.leaderboard.no_data)}</p>
      ) : (
        <RankedList
          name={t(($) => $.leaderboard.title)}
          subject={bySquad ? t(($) => $.leaderboard.header_squad) : t(($) => $.leaderboard.header_agent)}
          columns={columns}
          sortKey={sortKey}
        >
          {listed.map((row) =>
            'squadId' in row ? (
              <SquadUsageRow
                key={row.squadId}
                row={row}
                squad={squads.find(({ id }) => id === row.squadId)}
                nameOf={nameOf}
                max={maxValue}
                isOpen={openSquads.has(row.squadId)}
                onToggle={() => setOpenSquads(toggledInSet(openSquads, row.squadId))}
                {...figures}
              />
            ) : (
              <AgentUsageRow
                key={row.agentId}
                row={row}
                name={nameOf(row.agentId)}
                isLeader={row.agentId === selectedSquad?.leader_id}
                max={maxValue}
                {...figures}
              />
            ),
          )}
        </RankedList>
      )}
    </DashboardCard>
  )
}

interface UsageRowProps {
  columns: readonly RankedColumn[]
  sortKey: SortKey
  lessThanMinuteLabel: string
  /** The value at which the bar is full. */
  max: number
}

interface AgentUsageRowProps extends UsageRowProps {
  row: AgentDashboardRow
  name: string | undefined
  /**
   * The id is compared with the leader of the filtering squad or, in nested rows, of the parent
   * squad. Without a squad, there is no leader.
   */
  isLeader: boolean
  /** Whether the row is below that of a squad. */
  isNested?: boolean
}

function AgentUsageRow({
  row,
  name,
  isLeader,
  isNested = false,
  max,
  lessThanMinuteLabel,
  ...figures
}: AgentUsageRowProps) {
  const { t } = useT('usage')
  // The leader badge shares its text with the list of squad members, which is in another
  // namespace.
  const { t: tSquads } = useT('squads')
  const coverageOf = useCoverageText()
  const { agentId } = row
  const isSynthetic = isSyntheticAgentRow(row)
  // Tells the synthetic rows apart: this one gets the bin and the label for deleted agents,
  // another one the crossed-out eye and the label for other agents.
  const isDeleted = agentId === DELETED_AGENTS_ROW_ID
  // The row of deleted agents shows a dash for time and tasks, whatever its fields hold. Nested
  // rows are indented and have a smaller avatar and another bar color, so that they read as part
  // of the squad above.
  return (
    <RankedRow
      className={isNested ? '[&>:first-child]:pl-10' : undefined}
      identity={
        <>
          {isSynthetic ? (
            <SyntheticIcon icon={isDeleted ? Trash2 : EyeOff} />
          ) : (
            <ActorAvatar actorType="agent" actorId={agentId} size={isNested ? 'sm' : 'md'} enableHoverCard />
          )}
          <Named
            name={
              isSynthetic ? (
                <span className="truncate text-muted-foreground italic">
                  {isDeleted ? t(($) => $.leaderboard.deleted_agents) : t(($) => $.leaderboard.other_agents)}
                </span>
              ) : (
                <>
                  <span className="truncate">{name ?? agentId}</span>
                  {isLeader && <Badge variant="secondary">{tSquads(($) => $.members_tab.leader_chip)}</Badge>}
                </>
              )
            }
            subtitle={coverageOf(row)}
          />
        </>
      }
      bar={
        <RankedBar
          value={row[SORT_METRIC[figures.sortKey]]}
          max={max}
          color={isNested ? 'var(--chart-2)' : 'var(--chart-1)'}
        />
      }
      valueOf={({ key }) =>
        isDeleted && (key === 'time' || key === 'tasks') ? '—' : figureText(row, key as SortKey, lessThanMinuteLabel)
      }
      {...figures}
    />
  )
}

interface SquadUsageRowProps extends UsageRowProps {
  row: SquadDashboardRow
  squad: BoardSquad | undefined
  nameOf: (agentId: string) => string | undefined
  /** Whether the rows of the squad's members are visible. */
  isOpen: boolean
  /**
   * Called by the arrow and by the name. The parent changes the set of open squads, and the new
   * `isOpen` comes back as a prop.
   */
  onToggle: () => void
}

function SquadUsageRow({ row, squad, nameOf, isOpen, onToggle, max, ...figures }: SquadUsageRowProps) {
  const { t } = useT('usage')
  const coverageOf = useCoverageText()
  const { squadId, members } = row
  const { sortKey, columns, lessThanMinuteLabel } = figures
  const metric = SORT_METRIC[sortKey]
  const isDeleted = isSyntheticSquadRow(row)
  // A squad that isn't in `squads` is shown with its id.
  const name = isDeleted ? t(($) => $.leaderboard.deleted_squads) : (squad?.name ?? squadId)
  const canOpen = members.length > 0
  // A squad whose members are gone is closed, even if its id is still among the open ones.
  const showsMembers = canOpen && isOpen
  const nameClass = cn('truncate', isDeleted && 'text-muted-foreground italic')
  // Leaves out synthetic members, as the caption does. The count is only shown if there is no note
  // about missing usage.
  const count = members.filter((member) => !isSyntheticAgentRow(member)).length
  // The name repeats the action of the arrow, so it is left out of the tab order. Without an
  // arrow, an empty box of the same size keeps the names aligned. Members are sorted by the same
  // key as the squads, and a bar is full at the value of the squad: if that is 200 tokens, a
  // member with 50 fills a quarter. The minimum of 1 keeps the maximum above zero for a squad
  // without usage.
  return (
    <>
      <RankedRow
        className={cn(showsMembers && 'bg-surface-hover')}
        identity={
          <>
            {canOpen ? (
              <IconButton
                size="icon-xs"
                label={t(($) => $.leaderboard.toggle_squad_members, { name })}
                aria-expanded={showsMembers}
                onClick={onToggle}
              >
                {showsMembers ? <ChevronDown /> : <ChevronRight />}
              </IconButton>
            ) : (
              <span className="size-(--button-height-xs) flex-none" />
            )}
            {isDeleted ? (
              <SyntheticIcon icon={Trash2} />
            ) : (
              <ActorAvatar actorType="squad" actorId={squadId} size="md" enableHoverCard />
            )}
            <Named
              name={
                canOpen ? (
                  <button type="button" tabIndex={-1} className={nameClass} onClick={onToggle}>
                    {name}
                  </button>
                ) : (
                  <span className={nameClass}>{name}</span>
                )
              }
              subtitle={coverageOf(row) ?? t(($) => $.leaderboard.squad_members_count, { count })}
            />
          </>
        }
        bar={<RankedBar value={row[metric]} max={max} color="var(--chart-1)" />}
        columns={columns}
        sortKey={sortKey}
        valueOf={({ key }) => figureText(row, key as SortKey, lessThanMinuteLabel)}
      />
      {showsMembers &&
        sortRows(members, sortKey).map((member) => (
          <AgentUsageRow
            key={member.agentId}
            row={member}
            name={nameOf(member.agentId)}
            isLeader={member.agentId === squad?.leader_id}
            isNested
            max={Math.max(1, row[metric])}
            {...figures}
          />
        ))}
    </>
  )
}
