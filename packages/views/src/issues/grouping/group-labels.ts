import { useT } from '@quorvel/core/lib/use-t.ts'
import { useMemo } from 'react'

/** The names of groups whose issues have no value, or one that the user can't see. */
export interface GroupLabels {
  noAssignee: string
  noProject: string
  noParent: string
  /** For issues whose parents can't be shown. */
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
