import { useDebounced } from '../../lib/use-debounced.ts'

/** The trimmed search text, debounced while the user types. */
export const useDebouncedTableSearch = (value: string, delayMs = 250): string => useDebounced(value.trim(), delayMs)
