import { MutationObserver, type MutationOptions, type QueryClient } from '@tanstack/react-query'

/** Does what a screen's `mutateAsync` does, without a screen. */
export const runMutation = <Answer, Input, Context>(
  cache: QueryClient,
  options: MutationOptions<Answer, Error, Input, Context>,
  input: Input,
): Promise<Answer> => new MutationObserver(cache, options).mutate(input)
