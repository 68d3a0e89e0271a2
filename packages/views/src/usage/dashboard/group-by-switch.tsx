/*
 * Offers the two groupings as a segmented control without state of its own. The parent passes the
 * current value and receives the next one, so it can also reset its list when the grouping
 * changes.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'

export type GroupBy = 'agent' | 'squad'

interface GroupBySwitchProps {
  value: GroupBy
  onChange: (value: GroupBy) => void
}

/** Switches a ranking between agents and squads. */
export function GroupBySwitch({ value, onChange }: GroupBySwitchProps) {
  const { t } = useT('usage')
  return (
    <Segmented
      label={t(($) => $.leaderboard.group_label)}
      value={value}
      onChange={onChange}
      options={[
        { value: 'agent', label: t(($) => $.leaderboard.group_agent) },
        { value: 'squad', label: t(($) => $.leaderboard.group_squad) },
      ]}
    />
  )
}
