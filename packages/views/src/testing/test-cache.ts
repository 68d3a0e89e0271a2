import { QueryClient } from '@tanstack/react-query'

/** Fails at once, and never reads again what a test has put into it. */
export const testCache = () => new QueryClient({ defaultOptions: { queries: { retry: false, staleTime: Infinity } } })
