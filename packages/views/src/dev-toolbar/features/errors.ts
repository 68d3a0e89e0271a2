/*
 * Shows what `startRecording` has caught, and offers a way to cause each kind of error it listens
 * for. Those commands don't write to the store themselves: their errors take the same path as real
 * ones.
 */
import type { DevFeature } from '../dev-feature.ts'
import { useRecordStore } from '../records.ts'

export const errors: DevFeature = {
  id: 'errors',
  group: 'Errors',
  title: 'Error capture',
  useDevState() {
    // Both lists hold at most 200 entries, oldest first, so `at(-1)` is the latest and the counts
    // stop at 200.
    const { errors: caught, requests } = useRecordStore()
    return {
      status: { text: `${caught.length} recorded`, tone: caught.length > 0 ? 'warn' : 'normal' },
      rows: [
        { label: 'Latest error', value: caught.at(-1) ?? '—' },
        { label: 'Requests', value: String(requests.length) },
        { label: 'Latest request', value: requests.at(-1) ?? '—' },
      ],
    }
  },
  actions: [
    {
      id: 'console-error',
      title: 'Log a console error',
      run: () => console.error(new Error('Dev toolbar test error')),
    },
    {
      id: 'throw',
      title: 'Throw an uncaught error',
      description: 'Outside React, as a failing event handler would',
      // The timer moves the throw out of the click handler, so that it reaches the window's
      // `error` event with no caller to catch it.
      run: () =>
        void setTimeout(() => {
          throw new Error('Dev toolbar uncaught test error')
        }),
    },
    {
      id: 'reject',
      title: 'Reject a promise',
      description: 'Leaves the rejection unhandled',
      run: () => void Promise.reject(new Error('Dev toolbar unhandled rejection')),
    },
    {
      id: 'clear-errors',
      title: 'Clear recorded errors',
      // `setState` merges, so `requests` keeps its entries.
      run: () => useRecordStore.setState({ errors: [] }),
    },
    {
      id: 'clear-requests',
      title: 'Clear recorded requests',
      run: () => useRecordStore.setState({ requests: [] }),
    },
  ],
}
