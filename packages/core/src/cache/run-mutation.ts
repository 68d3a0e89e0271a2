import { MutationObserver, type MutationOptions, type QueryClient } from '@tanstack/react-query'

/**
 * Runs a mutation without a component that observes it. With `useMutation`, a component that holds a whole page would
 * rerender at the start and end of each write.
 */
export const runMutation = <Answer, Input, Context>(
  cache: QueryClient,
  options: MutationOptions<Answer, Error, Input, Context>,
  input: Input,
): Promise<Answer> => new MutationObserver(cache, options).mutate(input)
