/*
 * Follows one comment from the preview of its triggers to its deletion, together with the agent
 * run that it starts. The comment mentions the agent, so creating it queues a run, and the task
 * lists further down expect to find that run. `cancelAgentTasks` expects exactly 1, so another run
 * queued earlier in the table could break that line. The comment is deleted with `keepReplies`,
 * and the last list still contains a record with `deleted_at`.
 */
import { aList, aNumber, aText, has, includes, line, type At } from './line.ts'

const call = ({ agent }: At) => `[@${agent.name}](mention://agent/${agent.id})`

/** Comments and the runs that they start. */
export const comments = [
  line('previewCommentTriggers', (at) => [at.issue.id, call(at)], has({ agents: includes({ id: aText }) })),
  line(
    'createComment',
    (at) => [at.issue.id, `Look at this, ${call(at)}`],
    has({ issue_revision: aNumber, trigger_outcomes: includes({ status: 'queued' }) }),
    'comment',
  ),
  line(
    'createComment',
    ({ issue, kept }) => [issue.id, 'An answer', undefined, kept('comment').id],
    has({ parent_id: aText }),
    'answer',
  ),
  line(
    'updateComment',
    ({ kept }) => [kept('answer').id, 'A better answer', [], undefined, 'An answer'],
    has({ content: 'A better answer', revision: aNumber }),
  ),
  line('listIssueTimeline', ({ issue }) => [issue.id], includes({ type: 'comment', content: 'A better answer' })),
  line(
    'listComments',
    ({ issue, kept }) => [issue.id, { thread: kept('comment').id }],
    includes({ content: 'A better answer' }),
  ),
  line('addReaction', ({ kept }) => [kept('comment').id, '👀'], has({ emoji: '👀', comment_id: aText })),
  line('removeReaction', ({ kept }) => [kept('comment').id, '👀']),
  line('resolveComment', ({ kept }) => [kept('comment').id]),
  line('unresolveComment', ({ kept }) => [kept('comment').id]),

  line(
    'previewIssueTrigger',
    ({ agent }) => [{ isCreate: true, assigneeType: 'agent', assigneeId: agent.id, status: 'todo' }],
    has({ triggers: includes({ agent_id: aText }), total_count: 1 }),
  ),
  line('listTasksByIssue', ({ issue }) => [issue.id], includes({ agent_id: aText })),
  line('listAgentTaskSnapshot', () => [], includes({ agent_id: aText })),
  line('listAgentTasksPage', ({ agent }) => [agent.id], has({ tasks: includes({ agent_id: aText }) })),
  line('getWorkspaceWorkingAgents', () => [], aList),
  line('getIssueUsage', ({ issue }) => [issue.id], has({})),
  line('cancelAgentTasks', ({ agent }) => [agent.id], 1),

  line('deleteComment', ({ kept }) => [kept('comment').id, { keepReplies: true }]),
  line('listComments', ({ issue }) => [issue.id], includes({ deleted_at: aText, content: '' })),
]
