import { MutationObserver, type MutationOptions, type QueryClient } from '@tanstack/react-query'

/**
 * Does what a screen's `mutateAsync` does, without a screen. A component that holds a whole page would be drawn again when each of its
 * writes begins and ends.
 */
export const runMutation = <Answer, Input, Context>(
  cache: QueryClient,
  options: MutationOptions<Answer, Error, Input, Context>,
  input: Input,
): Promise<Answer> => new MutationObserver(cache, options).mutate(input)
