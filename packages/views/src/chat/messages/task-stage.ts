import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { useCallback } from 'react'

type StageKey =
  | 'retrying'
  | 'offline'
  | 'reconnecting'
  | 'waiting_local_directory'
  | 'queued'
  | 'starting_up'
  | 'thinking'
  | 'typing'

interface StageDecision {
  stageKey: StageKey
  toolKey?: string
  /** True if the agent is waiting for something. The status then has no animation. */
  static?: boolean
  needsWaitReason?: boolean
}

/**
 * Maps the keys of tool descriptions to the names of the tools. Different agent programs use different names for the
 * same tool.
 */
const toolNames = {
  read: ['read', 'read_file', 'view', 'notebookread'],
  making_edits: [
    'write',
    'edit',
    'multiedit',
    'notebookedit',
    'apply_patch',
    'patch',
    'str_replace',
    'create',
    'write_file',
  ],
  command: ['bash', 'shell', 'exec', 'exec_command', 'run_command', 'terminal', 'local_shell'],
  search: ['grep', 'glob', 'search', 'searchissues', 'find', 'ls', 'list', 'codebase_search', 'toolsearch'],
  web: ['webfetch', 'websearch', 'web_search', 'web_fetch', 'fetch', 'browser'],
  plan: ['todowrite', 'todoread', 'update_plan', 'exitplanmode'],
  delegate: ['task', 'agent', 'spawn_agent'],
  skill: ['skill'],
}
const TOOL_KEY_BY_SLUG: ReadonlyMap<string, string> = new Map(
  Object.entries(toolNames).flatMap(([key, slugs]) => slugs.map((slug) => [slug, key] as const)),
)

/**
 * Returns the status of a run. If it already has a transcript, it must be running, even if the event for its start
 * hasn't arrived yet.
 */
export const effectiveTaskStatus = (status: string | undefined, taskMessages: readonly TaskMessage[]): string =>
  taskMessages.length > 0 && (status === undefined || status === 'queued' || status === 'dispatched')
    ? 'running'
    : (status ?? 'queued')

/** Determines what an agent is currently doing from its status and the latest line of the transcript. */
export function pickStageKeys(
  status: string,
  taskMessages: readonly TaskMessage[],
  availability: AgentAvailability | undefined,
): StageDecision {
  if (status === 'deferred') return { stageKey: 'retrying' }
  const isWaiting = status === 'queued' || status === 'dispatched'
  if (isWaiting && availability === 'offline') return { stageKey: 'offline', static: true }
  if (isWaiting && availability === 'unstable') return { stageKey: 'reconnecting' }
  if (status === 'waiting_local_directory') return { stageKey: status, static: true, needsWaitReason: true }
  if (status === 'queued') return { stageKey: 'queued' }
  if (status === 'dispatched') return { stageKey: 'starting_up' }
  const latest = taskMessages.findLast(({ type }) => type !== 'error' && type !== 'tool_result')
  if (latest?.type === 'text') return { stageKey: 'typing' }
  if (latest?.type === 'tool_use')
    return { stageKey: 'thinking', toolKey: TOOL_KEY_BY_SLUG.get((latest.tool ?? '').toLowerCase()) ?? 'fallback' }
  return { stageKey: 'thinking' }
}

interface ResolvedStage {
  label: string
  static: boolean
}

/** Returns a function that describes what an agent is currently doing. */
export function useResolveStage() {
  const { t } = useT('chat')
  return useCallback(
    (
      status: string,
      taskMessages: readonly TaskMessage[],
      availability: AgentAvailability | undefined,
      waitReason?: string | null,
    ): ResolvedStage => {
      const stage = pickStageKeys(status, taskMessages, availability)
      const { toolKey, stageKey } = stage
      if (toolKey) return { label: t(($) => $.status_pill.tools[toolKey]), static: false }
      const reason = stage.needsWaitReason && waitReason?.trim()
      if (reason)
        return { label: t(($) => $.status_pill.stages.waiting_local_directory_reason, { reason }), static: true }
      return { label: t(($) => $.status_pill.stages[stageKey]), static: stage.static ?? false }
    },
    [t],
  )
}
