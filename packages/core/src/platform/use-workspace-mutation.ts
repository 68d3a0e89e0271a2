import { useMutation, type UseMutationOptions } from '@tanstack/react-query'
import { useWorkspaceId } from './workspace-identity.ts'

/**
 * A write that ends where it began. A running mutation follows the options of the latest render, which may show another workspace by
 * then; under another key it keeps its own. `within` names what the write belongs to where a page can move from one to the next.
 */
export const useWorkspaceMutation = <Answer, Failure, Variables, Begun>(
  options: UseMutationOptions<Answer, Failure, Variables, Begun>,
  within = '',
) => useMutation({ mutationKey: [useWorkspaceId(), within], ...options })
