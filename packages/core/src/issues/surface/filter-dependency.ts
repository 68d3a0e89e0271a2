/** The loading state of the data that a filter needs. While it isn't loaded, the page must not show "no issues". */
export interface FilterDependency {
  /** Whether something is still loading and nothing has failed. */
  pending: boolean
  error: boolean
  /** Whether the data is pending or failed. Requests that need it must wait. */
  unresolved: boolean
  /** Refetches everything that has failed. */
  retry: () => void
}

/** A query result, or anything else with the same loading state. */
export interface FilterSource {
  data: unknown
  isError: boolean
  refetch: () => unknown
}

const resolved: FilterDependency = { pending: false, error: false, unresolved: false, retry: () => {} }

export function filterDependencyState(enabled: boolean, sources: readonly FilterSource[]): FilterDependency {
  // A source with older data still counts as loaded if its refetch fails.
  const missing = enabled ? sources.filter(({ data }) => data === undefined) : []
  if (missing.length === 0) return resolved
  const failed = missing.filter(({ isError }) => isError)
  return unresolvedBy(failed.map(({ refetch }) => refetch))
}

/** Combines several dependencies into one loading state and one retry. */
export function combineFilterDependencies(...states: FilterDependency[]): FilterDependency {
  if (!states.some(({ unresolved }) => unresolved)) return resolved
  return unresolvedBy(states.filter(({ error }) => error).map(({ retry }) => retry))
}

const unresolvedBy = (retries: (() => unknown)[]): FilterDependency => ({
  pending: retries.length === 0,
  error: retries.length > 0,
  unresolved: true,
  retry: () => {
    for (const retry of retries) retry()
  },
})
