/*
 * Tests wakeups that a person schedules on an issue, then the built-in ones. The scheduled one is
 * kept as 'rule' and is edited, counted, triggered, disabled, enabled and deleted in turn.
 * Creating a sub-issue afterwards gives the 'child_done' rule one child to wait for, hence a total
 * and a remainder of 1.
 */
import { aText, has, includes, line } from './line.ts'

/**
 * Filters nothing out, so the total of 1 covers the whole workspace at that point.
 */
const everything = { scope: 'all', kind: 'all', source: '', search: '', agent_id: '', limit: 50 }

/**
 * The cron expression means 09:00 from Monday to Friday. The edit sends the old instruction 'Look'
 * and the kept revision along with the new text, so expected_instruction must match what
 * createIssueWakeup sent.
 */
export const wakeups = [
  line('listIssueWakeups', ({ issue }) => [issue.id], []),
  line(
    'createIssueWakeup',
    ({ issue, agent }) => [
      issue.id,
      { agent_id: agent.id, instruction: 'Look', kind: 'cron', mode: 'continuous', cron_expression: '0 9 * * 1-5' },
    ],
    has({ agent_name: 'Relay', enabled: true, next_fire_at: aText, created_by_name: aText }),
    'rule',
  ),
  line(
    'editIssueWakeupInstruction',
    ({ issue, kept }) => [
      issue.id,
      kept('rule').id,
      { instruction: 'Look again', expected_instruction: 'Look', revision: kept('rule').revision },
    ],
    undefined,
  ),
  line('listWakeupSummaries', () => [], includes({ instruction: 'Look again', active_count: 1 })),
  line(
    'listWorkspaceWakeups',
    () => [everything],
    has({ total: 1, counts: has({ all: 1, active: 1, paused: 0 }), items: includes({ issue_title: aText }) }),
  ),
  line('getWakeupCounts', () => [], has({ counts: has({ active: 1 }), items: [] })),
  line('listPausedWakeups', () => [], []),
  line('triggerIssueWakeup', ({ issue, kept }) => [issue.id, kept('rule').id]),
  line('listIssueWakeupRuns', ({ issue, kept }) => [issue.id, kept('rule').id], includes({ status: aText })),
  line('disableIssueWakeup', ({ issue, kept }) => [issue.id, kept('rule').id]),
  line('enableIssueWakeup', ({ issue, kept }) => [issue.id, kept('rule').id, { revision: 0, rearm: true }]),
  line('deleteIssueWakeup', ({ issue, kept }) => [issue.id, kept('rule').id]),

  line(
    'createIssue',
    ({ issue }) => [{ title: 'A part of it', parent_issue_id: issue.id }],
    has({ title: 'A part of it' }),
  ),
  line('listIssueSystemWakeups', ({ issue }) => [issue.id], includes({ rule: 'child_done', total: 1, remaining: 1 })),
  line('updateIssueSystemWakeup', ({ issue }) => [issue.id, 'child_done', { enabled: false }]),
  line('updateWorkspaceSystemWakeup', () => ['child_done', { instruction: 'Well done' }]),
  line(
    'listWorkspaceSystemWakeups',
    () => [],
    includes({ rule: 'child_done', instruction: 'Well done', customized: 1, builtin_instruction: aText }),
  ),
]
