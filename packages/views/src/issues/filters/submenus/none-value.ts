import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'

export interface FixedFilterProps {
  /** The tooltip of values that can't be changed because they define the open view. */
  fixedTitle?: string | undefined
}

/** Returns the set of selected values, in which "none" stands for issues without a value. */
export const withNoneValue = (values: Iterable<string> = [], hasNone: boolean): ReadonlySet<string> =>
  new Set([...values, ...(hasNone ? [FILTER_NONE_VALUE] : [])])

export const withNoneCount = (
  counts: ReadonlyMap<string, number> | undefined,
  noneCount: number,
): ReadonlyMap<string, number> => new Map([...(counts ?? []), [FILTER_NONE_VALUE, noneCount]])
