import type { TranscriptItem } from './build-timeline.ts'

/** A tool call with its result. A result that answers no known call stands alone. */
export interface CallStep {
  kind: 'call'
  seq: number
  tool: string
  call?: TranscriptItem
  /** Absent until the call has been answered. */
  result?: TranscriptItem
  startedAt?: string
  endedAt?: string
  durationMs?: number
}

/** Prose, thinking, an error, or a type that this client doesn't know. */
export interface MessageStep {
  kind: TranscriptItem['type']
  seq: number
  item: TranscriptItem
  startedAt?: string
}

/** Consecutive calls of one tool, folded into one row. It has the `seq` of its first call. */
export interface GroupStep {
  kind: 'group'
  seq: number
  tool: string
  steps: CallStep[]
  startedAt?: string
  /** Absent while any of the calls is unanswered. */
  endedAt?: string
  durationMs?: number
}

export type TranscriptStep = CallStep | MessageStep | GroupStep

const MIN_GROUP_SIZE = 3

/** Steps are told apart by their fields: a message's kind can be any word that a server sends. */
export const isCallStep = (step: TranscriptStep): step is CallStep => !('item' in step || 'steps' in step)

/** Milliseconds since the epoch; undefined for a missing or unreadable time. */
export function timeMs(value: string | undefined): number | undefined {
  const time = value ? Date.parse(value) : NaN
  return Number.isNaN(time) ? undefined : time
}

/** Negative when a result is stamped before its call, which machines with different clocks can cause. */
export function durationBetween(start: string | undefined, end: string | undefined): number | undefined {
  const [from, to] = [timeMs(start), timeMs(end)]
  return from === undefined || to === undefined ? undefined : to - from
}

export const isShellCall = ({ call }: CallStep): boolean => typeof call?.input?.['command'] === 'string'

const pairingKey = ({ callId, tool = '' }: TranscriptItem) => (callId ? `id:${callId}` : `tool:${tool}`)

/** Turns a timeline into steps, each tool call paired with its result. A step keeps the place of its call. */
export function buildSteps(items: readonly TranscriptItem[]): (CallStep | MessageStep)[] {
  const steps: (CallStep | MessageStep)[] = []
  /** Unanswered calls, the oldest first. */
  const openCalls = new Map<string, CallStep[]>()
  for (const item of items) {
    const { seq, type, tool = '', created_at: startedAt } = item
    const key = pairingKey(item)
    if (type === 'tool_use') {
      const step: CallStep = { kind: 'call', seq, tool, call: item, startedAt }
      steps.push(step)
      const queue = openCalls.get(key)
      if (queue) queue.push(step)
      else openCalls.set(key, [step])
    } else if (type === 'tool_result') {
      const step = openCalls.get(key)?.shift()
      if (step) {
        const durationMs = durationBetween(step.startedAt, startedAt)
        Object.assign(step, { result: item, endedAt: startedAt }, durationMs !== undefined && { durationMs })
      } else steps.push({ kind: 'call', seq, tool, result: item, startedAt, endedAt: startedAt })
    } else steps.push({ kind: type, seq, item, startedAt })
  }
  return steps
}

/** Folds three or more consecutive calls of one tool into a group. Shell commands stay visible one by one. */
export function groupSteps(steps: readonly (CallStep | MessageStep)[]): TranscriptStep[] {
  const rows: TranscriptStep[] = []
  let run: CallStep[] = []
  const closeRun = () => {
    rows.push(...(run.length < MIN_GROUP_SIZE ? run : [groupOf(run)]))
    run = []
  }
  for (const step of steps) {
    const isCall = isCallStep(step)
    if (!isCall || isShellCall(step) || (run[0] && run[0].tool !== step.tool)) closeRun()
    if (isCall) run.push(step)
    else rows.push(step)
  }
  closeRun()
  return rows
}

function groupOf(steps: CallStep[]): GroupStep {
  const { seq, tool, startedAt } = steps[0]!
  const group: GroupStep = { kind: 'group', seq, tool, steps, startedAt }
  const ends = steps.map(({ endedAt }) => timeMs(endedAt))
  if (ends.some((end) => end === undefined)) return group
  const last = ends.reduce<number>((latest, end, index) => (end! > ends[latest]! ? index : latest), 0)
  const { endedAt } = steps[last]!
  const durationMs = durationBetween(startedAt, endedAt)
  return { ...group, endedAt, ...(durationMs !== undefined && { durationMs }) }
}
