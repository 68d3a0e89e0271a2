import { parseTime } from '@quorvel/core/lib/time-of.ts'
import type { TranscriptItem } from './build-timeline.ts'

/** A tool call with its result. A result without a known call gets a step of its own. */
export interface CallStep {
  kind: 'call'
  seq: number
  tool: string
  call?: TranscriptItem
  /** The result of the call. Undefined until it arrives. */
  result?: TranscriptItem
  startedAt?: string
  endedAt?: string
  durationMs?: number
}

/** A step that isn't a tool call: text, thinking, an error, or an unknown type. */
export interface MessageStep {
  kind: TranscriptItem['type']
  seq: number
  item: TranscriptItem
  startedAt?: string
}

/** Consecutive calls of one tool, shown as one row. `seq` is that of the first call. */
export interface GroupStep {
  kind: 'group'
  seq: number
  tool: string
  steps: CallStep[]
  startedAt?: string
  /** The end of the last call. Undefined until all calls have a result. */
  endedAt?: string
  durationMs?: number
}

export type TranscriptStep = CallStep | MessageStep | GroupStep

const MIN_GROUP_SIZE = 3

/** Checks the fields instead of `kind`, because the server can send any word as the type of a message. */
export const isCallStep = (step: TranscriptStep): step is CallStep => !('item' in step || 'steps' in step)

/**
 * Returns the time between two timestamps in milliseconds. It can be negative if they come from machines whose clocks
 * differ.
 */
export function durationBetween(start: string | undefined, end: string | undefined): number | undefined {
  const [from, to] = [parseTime(start), parseTime(end)]
  return from === undefined || to === undefined ? undefined : to - from
}

export const isShellCall = ({ call }: CallStep): boolean => typeof call?.input?.['command'] === 'string'

const pairingKey = ({ callId, tool = '' }: TranscriptItem) => (callId ? `id:${callId}` : `tool:${tool}`)

/** Turns a timeline into steps and pairs each tool call with its result. */
export function buildSteps(items: readonly TranscriptItem[]): (CallStep | MessageStep)[] {
  const steps: (CallStep | MessageStep)[] = []
  /** Calls without a result, oldest first. */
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

/** Groups three or more consecutive calls of one tool. Shell commands aren't grouped. */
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
  const ends = steps.map(({ endedAt }) => parseTime(endedAt))
  if (ends.some((end) => end === undefined)) return group
  const last = ends.reduce<number>((latest, end, index) => (end! > ends[latest]! ? index : latest), 0)
  const { endedAt } = steps[last]!
  const durationMs = durationBetween(startedAt, endedAt)
  return { ...group, endedAt, ...(durationMs !== undefined && { durationMs }) }
}
