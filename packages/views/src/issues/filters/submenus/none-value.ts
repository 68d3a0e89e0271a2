import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'

export interface FixedFilterProps {
  /** Why a value of the open built-in view cannot be changed. */
  fixedTitle?: string | undefined
}

/** A set of values, in which the row for issues without a value stands as "none". */
export const withNoneValue = (values: Iterable<string> = [], hasNone: boolean): ReadonlySet<string> =>
  new Set([...values, ...(hasNone ? [FILTER_NONE_VALUE] : [])])

export const withNoneCount = (
  counts: ReadonlyMap<string, number> | undefined,
  noneCount: number,
): ReadonlyMap<string, number> => new Map([...(counts ?? []), [FILTER_NONE_VALUE, noneCount]])
