import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { describe, expect, it } from 'vitest'
import { buildSteps, groupSteps, isCallStep, type TranscriptStep } from './build-steps.ts'
import { buildTimeline } from './build-timeline.ts'

const at = (second: number) => new Date(Date.UTC(2026, 0, 1, 0, 0, second)).toISOString()
let seq = 0
const message = (type: string, more: Partial<TaskMessage> = {}) =>
  ({ task_id: 't', seq: ++seq, type, ...more }) as TaskMessage
const call = (tool: string, more: Partial<TaskMessage> = {}) => message('tool_use', { tool, input: {}, ...more })
const result = (tool: string, more: Partial<TaskMessage> = {}) => message('tool_result', { tool, ...more })

describe('buildTimeline', () => {
  it('orders by seq and joins consecutive chunks', () => {
    const chunks = [
      message('text', { content: 'a', created_at: at(1) }),
      message('text', { created_at: at(2) }),
      message('text', { content: 'c', details_hidden: true }),
    ]
    const [item, ...others] = buildTimeline(chunks.toReversed())
    expect(others).toEqual([])
    expect(item).toMatchObject({ seq: chunks[0]!.seq, content: 'ac', created_at: at(2) })
    expect(item).not.toHaveProperty('detailsHidden')
  })

  it.each([
    { types: ['text', 'thinking', 'text'], items: 3 },
    { types: ['error', 'error'], items: 2 },
    { types: ['news', 'news'], items: 2 },
    { types: ['thinking', 'thinking', 'error'], items: 2 },
    { types: [], items: 0 },
  ])('makes $items items of $types', ({ types, items }) =>
    expect(buildTimeline(types.map((type) => message(type)))).toHaveLength(items),
  )
})

const stepsOf = (...messages: TaskMessage[]) => buildSteps(buildTimeline(messages))

describe('buildSteps', () => {
  it('answers calls oldest first, and by call id where there is one', () => {
    const [first, second, third] = [call('Read'), call('Read', { created_at: at(1) }), call('Read', { call_id: 'x' })]
    const byId = result('Other', { call_id: 'x', output: 'x' })
    const steps = stepsOf(first, second, third, byId, result('Read'), result('Read', { created_at: at(4) }))
    expect(steps.map((step) => isCallStep(step) && step.result?.seq)).toEqual([byId.seq + 1, byId.seq + 2, byId.seq])
    expect(steps[0]).not.toHaveProperty('durationMs')
    expect(steps[1]).toMatchObject({ endedAt: at(4), durationMs: 3000 })
  })

  it('keeps a result that no call asked for', () => {
    const [open, lone] = stepsOf(call('Read', { call_id: 'a' }), result('Read', { call_id: 'b', created_at: at(3) }))
    expect(open).not.toHaveProperty('result')
    expect(lone).toMatchObject({ kind: 'call', tool: 'Read', startedAt: at(3), endedAt: at(3) })
    expect(lone).not.toHaveProperty('durationMs')
  })
})

describe('groupSteps', () => {
  const shapeOf = (steps: TranscriptStep[]) => steps.map((step) => ('steps' in step ? step.steps.length : step.kind))
  const shell = () => call('Bash', { input: { command: 'ls' } })
  it.each([
    { of: 'three calls of a tool', messages: [call('Read'), call('Read'), call('Read')], rows: [3] },
    { of: 'two calls', messages: [call('Read'), call('Read')], rows: ['call', 'call'] },
    {
      of: 'interrupted calls',
      messages: [call('Read'), call('Read'), message('thinking'), call('Read')],
      rows: ['call', 'call', 'thinking', 'call'],
    },
    { of: 'shell commands', messages: [shell(), shell(), shell()], rows: ['call', 'call', 'call'] },
    {
      of: 'two tools',
      messages: [call('Read'), call('Read'), call('Read'), call('Edit'), call('Edit'), call('Edit')],
      rows: [3, 3],
    },
  ])('makes $rows of $of', ({ messages, rows }) => expect(shapeOf(groupSteps(stepsOf(...messages)))).toEqual(rows))

  it('ends a group when its last call has ended', () => {
    const calls = [1, 2, 3].map((second) => call('Read', { call_id: `${second}`, created_at: at(second) }))
    const answers = [9, 20, 12].map((second, index) =>
      result('Read', { call_id: `${index + 1}`, created_at: at(second) }),
    )
    const [group] = groupSteps(stepsOf(...calls, ...answers))
    expect(group).toMatchObject({ seq: calls[0]!.seq, startedAt: at(1), endedAt: at(20), durationMs: 19_000 })
    const [open] = groupSteps(stepsOf(...calls, ...answers.slice(1)))
    expect(open).toMatchObject({ steps: { length: 3 } })
    expect(open).not.toHaveProperty('endedAt')
    expect(open).not.toHaveProperty('durationMs')
  })
})
