/*
 * Offers two commands that act on the whole query cache. It has no `useDevState`, so the panel
 * shows no status, and `void` drops the promises because `run` returns nothing.
 */
import type { DevFeature } from '../dev-feature.ts'

export const queryCache: DevFeature = {
  id: 'query-cache',
  group: 'Data',
  title: 'Query cache',
  actions: [
    {
      id: 'invalidate',
      title: 'Invalidate all queries',
      description: 'Marks everything stale; what is on screen refetches now',
      run: ({ queryClient }) => void queryClient.invalidateQueries(),
    },
    {
      id: 'reset',
      title: 'Reset all queries',
      description: 'Drops cached data, so screens show their loading state',
      run: ({ queryClient }) => void queryClient.resetQueries(),
    },
  ],
}
