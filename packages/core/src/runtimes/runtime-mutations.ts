import { agentTaskSnapshotKeys } from '../agents/keys.ts'
import { hasStatus } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { CloudRuntimeNodeInput } from '../api/endpoints/cloud.ts'
import type { RuntimePatch, RuntimeProfileInput, RuntimeProfilePatch } from '../api/endpoints/runtimes.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { cloudRuntimeKeys, runtimeKeys, runtimeProfileKeys } from './keys.ts'

// Refetched after a change of a profile. Includes the runtimes, because they contain the name of their profile.
const profileFamilies = (ws: string) => [runtimeProfileKeys.all(ws), runtimeKeys.all(ws)]
// Refetched after agents have lost their runtime, which also changes these agents and their queued runs.
const bindingFamilies = (ws: string) => [runtimeKeys.all(ws), workspaceKeys.agents(ws), agentTaskSnapshotKeys.all(ws)]

export const useCreateRuntimeProfile = (ws: string) =>
  useRefreshingMutation(
    (data: RuntimeProfileInput) =>
      createListed('createRuntimeProfile', [ws, data], (here) => here.listRuntimeProfiles(ws)),
    profileFamilies(ws),
  )

export const useUpdateRuntimeProfile = (ws: string) =>
  useRefreshingMutation(
    ({ profileId, patch }: { profileId: string; patch: RuntimeProfilePatch }) =>
      api.updateRuntimeProfile(ws, profileId, patch),
    profileFamilies(ws),
  )

export const useDeleteRuntimeProfile = (ws: string) =>
  useRefreshingMutation((profileId: string) => api.deleteRuntimeProfile(ws, profileId), profileFamilies(ws))

/** Changes a runtime's access, concurrency limit or machine name. */
export const useUpdateRuntime = (ws: string) =>
  useRefreshingMutation(
    ({ runtimeId, patch }: { runtimeId: string; patch: RuntimePatch }) => api.updateRuntime(runtimeId, patch),
    [runtimeKeys.all(ws)],
  )

/** Deletes a runtime that no agent uses. The server refuses to delete others this way. */
export const useDeleteRuntime = (ws: string) =>
  useRefreshingMutation((runtimeId: string) => api.deleteRuntime(runtimeId), [runtimeKeys.all(ws)])

/** The server's message if a profile can't be deleted because runtimes still use it. Null for other errors. */
export function parseRuntimeProfileBoundConflict(error: unknown): { message: string } | null {
  if (!hasStatus(error, 409)) return null
  const body = (typeof error.body === 'object' && error.body) as Record<string, unknown> | false | null
  const messages = [body && body['message'], body && body['error']]
  const message = messages.find((text): text is string => typeof text === 'string' && text.trim() !== '')
  return { message: message ?? error.message }
}

/**
 * Deletes a runtime that agents still use. The expected ids are the agents that the person has confirmed. The server
 * refuses if they have changed.
 */
export const useUnbindAgentsAndDeleteRuntime = (ws: string) =>
  useRefreshingMutation(
    ({ runtimeId, expectedActiveAgentIds }: { runtimeId: string; expectedActiveAgentIds: string[] }) =>
      api.unbindAgentsAndDeleteRuntime(runtimeId, expectedActiveAgentIds),
    bindingFamilies(ws),
  )

export interface AccessRevocation {
  runtimeId: string
  expectedNonownerAgentIds: string[]
  expectedTaskIds: string[]
  sharedWith: readonly string[]
}

/**
 * Removes access to a runtime for all members except `sharedWith`. The expected ids are the agents and runs that the
 * person has confirmed. The server refuses if they have changed.
 */
export const useRevokeRuntimeWorkspaceAccess = (ws: string) =>
  useRefreshingMutation(
    ({ runtimeId, expectedNonownerAgentIds, expectedTaskIds, sharedWith }: AccessRevocation) =>
      api.revokeRuntimeWorkspaceAccess(runtimeId, expectedNonownerAgentIds, expectedTaskIds, sharedWith),
    bindingFamilies(ws),
  )

export const useCreateCloudRuntimeNode = (ws: string) =>
  useRefreshingMutation((data: CloudRuntimeNodeInput) => api.createCloudRuntimeNode(data), [cloudRuntimeKeys.all(ws)])

export const useDeleteCloudRuntimeNode = (ws: string) =>
  useRefreshingMutation((instanceId: string) => api.deleteCloudRuntimeNode(instanceId), [cloudRuntimeKeys.all(ws)])
