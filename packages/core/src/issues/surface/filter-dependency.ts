/** Whether the data that a filter needs is there. Until then nothing may read as "no issues". */
export interface FilterDependency {
  /** Something is still loading, and nothing has failed. */
  pending: boolean
  error: boolean
  /** Pending or failed: no request that needs the data may be built. */
  unresolved: boolean
  /** Reads again what failed. */
  retry: () => void
}

/** A query's result, or something else that loads and tells it the same way. */
export interface FilterSource {
  data: unknown
  isError: boolean
  refetch: () => unknown
}

const resolved: FilterDependency = { pending: false, error: false, unresolved: false, retry: () => {} }

export function filterDependencyState(enabled: boolean, sources: readonly FilterSource[]): FilterDependency {
  // A source that holds data but could not refresh it still serves.
  const missing = enabled ? sources.filter(({ data }) => data === undefined) : []
  if (missing.length === 0) return resolved
  const failed = missing.filter(({ isError }) => isError)
  return unresolvedBy(failed.map(({ refetch }) => refetch))
}

/** Several dependencies behind one loading state and one retry. */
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
