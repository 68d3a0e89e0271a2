import { useT } from '@quorvel/core/lib/use-t.ts'
import { useMemo } from 'react'

/** What groups without a value, or with one that the reader can't see, are called in every view. */
export interface GroupLabels {
  noAssignee: string
  noProject: string
  noParent: string
  /** Of issues whose parents can't be shown. */
  otherParents: string
  noValue: string
  unavailable: string
  yes: string
  no: string
}

export function useGroupLabels(): GroupLabels {
  const { t } = useT('issues')
  return useMemo(
    () => ({
      noAssignee: t(($) => $.filters.no_assignee),
      noProject: t(($) => $.swimlane.no_project),
      noParent: t(($) => $.swimlane.no_parent),
      otherParents: t(($) => $.swimlane.other_parents),
      noValue: t(($) => $.board.no_value),
      unavailable: t(($) => $.table.value_unavailable),
      yes: t(($) => $.pickers.custom_property.true_label),
      no: t(($) => $.pickers.custom_property.false_label),
    }),
    [t],
  )
}
