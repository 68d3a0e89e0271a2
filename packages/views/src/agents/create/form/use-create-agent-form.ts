import { EMPTY_AGENT_DRAFT } from '@quorvel/core/agents/builder/agent-draft.ts'
import { isDraftReady, pruneDraftSkills } from '@quorvel/core/agents/builder/draft-changes.ts'
import type { SkillSummary } from '@quorvel/core/api/endpoints/skills.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

export interface RuntimeSeed {
  /** True when `runtimeId` is known, so that the form can select a runtime. */
  ready: boolean
  /** The id of the initial runtime. Empty if there is none. */
  runtimeId: string
  fallbackToFirstUsable?: boolean
}

const noRuntimes: AgentRuntime[] = []
const noMembers: Member[] = []
const noSkills: SkillSummary[] = []

/** Returns the draft of a new agent, and the runtimes, members and skills that can be selected in it. */
export function useCreateAgentForm({ runtimeSeed }: { runtimeSeed: RuntimeSeed }) {
  const ws = useWorkspaceId()
  const currentUserId = useAuthStore((state) => state.user?.id) ?? null
  const { data: runtimes = noRuntimes, isPending: runtimesLoading } = useQuery(runtimeListOptions(ws))
  const members = useQuery(memberListOptions(ws))
  const skills = useQuery(skillListOptions(ws))
  const [draft, setDraft] = useState(EMPTY_AGENT_DRAFT)

  const usableRuntimes = runtimes.filter(
    (runtime) => runtime.status === 'online' && isRuntimeUsableForUser(runtime, currentUserId),
  )
  const { ready, runtimeId, fallbackToFirstUsable = true } = runtimeSeed
  const seed = runtimeId || (fallbackToFirstUsable && usableRuntimes[0]?.id)
  // Changes during rendering are functions of the held draft, because several can happen in one render.
  if (ready && seed && draft.runtimeId === '')
    setDraft((held) => (held.runtimeId === '' ? { ...held, runtimeId: seed } : held))

  // Removes deleted skills from the draft. Not while the list is being refetched, because it may lack a skill that was
  // just created.
  const existing = skills.isFetching ? undefined : skills.data
  if (existing && pruneDraftSkills(draft, existing) !== draft) setDraft((held) => pruneDraftSkills(held, existing))

  const selectedRuntime = runtimes.find(({ id }) => id === draft.runtimeId)
  const canUseSelected = selectedRuntime !== undefined && isRuntimeUsableForUser(selectedRuntime, currentUserId)
  return {
    draft,
    setDraft,
    runtimes,
    runtimesLoading,
    /** True when the runtimes have loaded or failed to load. */
    runtimesSettled: !runtimesLoading,
    usableRuntimes,
    selectedRuntime,
    members: members.data ?? noMembers,
    workspaceSkills: skills.data ?? noSkills,
    /** True when the members and skills have loaded. Proposals from a chat can only be checked after that. */
    areCatalogsLoaded: members.data !== undefined && skills.data !== undefined,
    currentUserId,
    draftReady: isDraftReady(draft, canUseSelected ? selectedRuntime : undefined),
  }
}
