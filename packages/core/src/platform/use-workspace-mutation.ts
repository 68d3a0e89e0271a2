import { useMutation, type UseMutationOptions } from '@tanstack/react-query'
import { useWorkspaceId } from './workspace-identity.ts'

/**
 * A mutation that is bound to the current workspace. A running mutation otherwise uses the options of the latest
 * render, which may belong to another workspace. The mutation key prevents that. Pass `within` to also bind it to a
 * record, if the component can switch to another one.
 */
export const useWorkspaceMutation = <Answer, Failure, Variables, Begun>(
  options: UseMutationOptions<Answer, Failure, Variables, Begun>,
  within = '',
) => useMutation({ mutationKey: [useWorkspaceId(), within], ...options })
