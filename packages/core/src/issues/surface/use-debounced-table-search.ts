import { useDebounced } from '../../lib/use-debounced.ts'

/** The trimmed search text, once typing has paused. */
export const useDebouncedTableSearch = (value: string, delayMs = 250): string => useDebounced(value.trim(), delayMs)
