/*
 * Shows a searchable list of members, agents and squads, with an optional first row for "no
 * assignee". Actors are encoded as string keys, so that rows, selection, counts and fixed values
 * can be matched with each other. The flag for "no assignee" joins these keys as
 * `FILTER_NONE_VALUE`, and `onToggle` separates the two again by trying to parse the key as an
 * actor. Groups are built once per change of the data and then filtered for each query.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { actorValue, parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { UserRoundMinus } from 'lucide-react'
import { useMemo } from 'react'
import { ActorChoiceLabel } from '../../../actors/actor-sections.tsx'
import { SubmenuPanel } from '../../menu/submenu-panel.tsx'
import { type NamedActor, useFilterActors } from '../use-filter-value-catalog.tsx'
import { FilterValueList, type FilterValue } from '../value-list.tsx'
import { type FixedFilterProps, withNoneCount, withNoneValue } from './none-value.ts'

interface ActorSubContentProps extends FixedFilterProps {
  /** Counts by actor key, such as "member:…". */
  counts?: ReadonlyMap<string, number>
  selected: readonly ActorRef[]
  onToggle: (actor: ActorRef) => void
  /**
   * Decides whether the row exists, whereas `includeNoAssignee` decides whether it is checked.
   */
  showNoAssignee?: boolean
  includeNoAssignee?: boolean
  onToggleNoAssignee?: () => void
  noAssigneeCount?: number
  showSquads?: boolean
  /**
   * Must hold keys in the form that `actorValue` produces, because they are compared with the
   * values of the rows.
   */
  fixedKeys?: ReadonlySet<string>
  noAssigneeFixed?: boolean
}

/**
 * `label` is the text that the search compares with the query, so it must be set even though
 * `content` describes the row's appearance.
 */
const valueOf = (actor: NamedActor): FilterValue => ({
  value: actorValue(actor),
  label: actor.name,
  content: <ActorChoiceLabel {...actor} />,
})

/** English search terms that find the first row in all languages. */
const NO_ASSIGNEE_WORDS = ['no assignee', 'unassigned']

/** The submenu for filtering by people, agents and squads. */
export function ActorSubContent({
  counts,
  selected,
  onToggle,
  showNoAssignee = false,
  includeNoAssignee = false,
  onToggleNoAssignee,
  noAssigneeCount = 0,
  showSquads = true,
  fixedKeys,
  noAssigneeFixed = false,
  fixedTitle,
}: ActorSubContentProps) {
  const { t } = useT('issues')
  const nameMatches = useNameMatch()
  const { members, agents, squads } = useFilterActors()
  const { getActorName } = useActorName()
  // People who have left the workspace can still have issues, which must be found before others can take them over.
  const former = useMemo(() => {
    const known = new Set(members.map(({ id }) => id))
    // Until the members have loaded, everybody would look like a former one.
    if (known.size === 0) return []
    // The candidates come from the counts, so a former member is listed only if the counts have a
    // key for them. "member:7" is added if 7 isn't among the known ids, while the keys of agents
    // and squads are skipped.
    return [...(counts?.keys() ?? [])].flatMap((key): NamedActor[] => {
      const actor = parseActorValue(key)
      if (actor?.type !== 'member' || known.has(actor.id)) return []
      return [{ type: 'member', id: actor.id, name: getActorName('member', actor.id) }]
    })
  }, [counts, members, getActorName])
  // Typing changes only the query, so the rows aren't rebuilt for each key press. Without squads
  // the group stays in the list but is empty.
  const groups = useMemo(
    () =>
      [
        { heading: t(($) => $.filters.members_group), actors: [...members, ...former] },
        { heading: t(($) => $.filters.agents_group), actors: agents },
        { heading: t(($) => $.filters.squads_group), actors: showSquads ? squads : [] },
      ].map(({ heading, actors }) => ({ heading, values: actors.map(valueOf) })),
    [t, members, former, agents, squads, showSquads],
  )
  const none = {
    value: FILTER_NONE_VALUE,
    label: t(($) => $.filters.no_assignee),
    icon: <UserRoundMinus size={14} />,
    isNone: true,
  }
  // An empty query is contained in every string, so the "no assignee" row is shown before anything
  // is typed. "unas" finds it through "unassigned", whatever the language of the interface. The
  // names skip the matcher while the query is empty.
  return (
    <SubmenuPanel>
      <FilterValueList
        groupsFor={(query) => [
          { values: showNoAssignee && NO_ASSIGNEE_WORDS.some((words) => words.includes(query)) ? [none] : [] },
          ...groups.map(({ heading, values }) => ({
            heading,
            values: query === '' ? values : values.filter(({ label }) => nameMatches(label, query)),
          })),
        ]}
        selected={withNoneValue(selected.map(actorValue), includeNoAssignee)}
        counts={withNoneCount(counts, noAssigneeCount)}
        fixed={withNoneValue(fixedKeys, noAssigneeFixed)}
        fixedTitle={fixedTitle}
        onToggle={(value) => {
          // `FILTER_NONE_VALUE` doesn't stand for an actor, so that row ends up in the second
          // branch.
          const actor = parseActorValue(value)
          if (actor) onToggle(actor)
          else onToggleNoAssignee?.()
        }}
      />
    </SubmenuPanel>
  )
}
