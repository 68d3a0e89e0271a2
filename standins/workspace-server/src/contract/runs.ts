/*
 * Takes one issue through runs, comments, quick creation and environments. Assigning the issue to
 * an agent queues the first run, and cancelling that run keeps it as 'run' for the rerun, message
 * and receipt calls. Where a call needs a run in a certain state, the entry writes the status to
 * the store while it builds the arguments, just before the call itself. Later entries read what
 * earlier ones kept: 'comment' leads to 'source', while 'start' and 'environments' serve the
 * environment commands, so the order has to stay.
 */
import { aList, type At, aText, has, includes, line } from './line.ts'

/**
 * This is the cancelled run, not the one that rerunIssue starts afterwards.
 */
const run = ({ kept }: At) => kept('run').id
/**
 * The kept result is a whole list response rather than one record, so its type is replaced by way
 * of unknown. Nothing checks the shape at run time.
 */
const environment = ({ kept }: At) => kept('environments') as unknown as { environments: { id: string }[] }
/**
 * Usable only after listIssueEnvironments has kept its result; an empty list would throw here.
 * That entry expects one environment, so the first is the one just started.
 */
const firstEnvironment = (at: At) => environment(at).environments[0]!.id

/** Sets a run's status directly, because no agents are running in this test. */
const put = ({ store }: At, id: string, status: string) =>
  store.db.run('UPDATE tasks SET status = ? WHERE id = ?', [status, id])

/** Runs, the environments that they leave running, and issues created by agents. */
export const runs = [
  line('updateAgent', ({ agent, runtime }) => [agent.id, { runtime_id: runtime.id }], has({ runtime_id: aText })),
  line(
    'updateIssue',
    ({ agent, issue }) => [issue.id, { assignee_type: 'agent', assignee_id: agent.id }],
    has({ assignee_id: aText }),
  ),
  line('listTasksByIssue', ({ issue }) => [issue.id, true], [has({ status: 'queued', issue_identifier: aText })]),
  line(
    'cancelTask',
    async ({ api, issue }) => [issue.id, (await api.listTasksByIssue(issue.id))[0]!.id],
    has({ status: 'cancelled', cancelled_by: has({ type: 'member' }) }),
    'run',
  ),
  line('rerunIssue', (at) => [at.issue.id, run(at)]),
  line('listTaskMessages', (at) => [run(at)], []),
  line('getTaskContextReceipt', (at) => [run(at)], {}),

  line(
    'createComment',
    async (at) => {
      // The run is listed again because the one kept as 'run' is already cancelled.
      const [again] = await at.api.listTasksByIssue(at.issue.id)
      put(at, again!.id, 'running')
      // The last argument names the running run that the comment adds to, which gives one pending
      // supplement. The preview of the comment thread further down expects this same text.
      return [at.issue.id, 'Keep the old format', undefined, undefined, [], [], [again!.id]]
    },
    has({ supplements: [has({ status: 'pending' })], trigger_outcomes: [] }),
    'comment',
  ),
  line('retryTaskSupplement', async ({ api, issue, kept }) => [
    issue.id,
    (await api.listTasksByIssue(issue.id))[0]!.id,
    kept('comment').id,
  ]),

  line(
    'quickCreateIssue',
    ({ agent }) => [{ agent_id: agent.id, prompt: 'Write down what is missing' }],
    has({ kind: 'quick_create', status: 'queued' }),
  ),
  line(
    'retrySourceContextQuickCreate',
    async (at) => {
      // Takes the first task of the agent's page to be the one that quickCreateIssue queued.
      const [created] = (await at.api.listAgentTasksPage(at.agent.id)).tasks
      // The task was queued, so it is set to failed first; the expected 'queued' then shows that
      // the retry changed it.
      put(at, created!.id, 'failed')
      return [created!.id]
    },
    has({ status: 'queued' }),
  ),
  line(
    'getCommentSubIssuePreview',
    ({ kept }) => [kept('comment').id],
    has({ source_issue: has({ title: aText }), comment_thread: [has({ content: 'Keep the old format' })] }),
    'source',
  ),
  line(
    'createCommentSubIssue',
    ({ agent, kept }) => [
      kept('comment').id,
      {
        mode: 'agent',
        capture_token: (kept('source') as unknown as { capture_token: string }).capture_token,
        quick_create: { agent_id: agent.id, prompt: 'Read the old format' },
      },
    ],
    has({ status: 'queued' }),
  ),
  line('createIssueCollabTicket', ({ issue }) => [issue.id], has({ enabled: true })),

  line(
    'startIssueEnvironment',
    async ({ api, issue }) => {
      const [machine] = (await api.listIssueEnvironments(issue.id)).configs
      // The environment's own fields are spread after task_id, so a field of the same name in the
      // environment would win.
      return [issue.id, { task_id: machine!.task_id, ...machine!.environments[0]! }]
    },
    has({ action: 'start', status: 'pending' }),
    'start',
  ),
  line(
    'listIssueEnvironments',
    ({ issue }) => [issue.id],
    has({ environments: [has({ state: 'starting' })], pending_starts: [has({})] }),
    'environments',
  ),
  line('getIssueEnvironmentCommand', (at) => [at.issue.id, at.kept('start').id], has({ action: 'start' })),
  line(
    'issueEnvironmentCommand',
    (at) => [`/api/issues/${at.issue.id}/environment-commands/${at.kept('start').id}`, 'start'],
    has({ action: 'start' }),
  ),
  line('readIssueEnvironmentLogs', (at) => [at.issue.id, firstEnvironment(at)], has({ action: 'logs' })),
  line('stopIssueEnvironment', (at) => [at.issue.id, firstEnvironment(at)], has({ action: 'stop' })),
  line('restartIssueEnvironment', (at) => [at.issue.id, firstEnvironment(at)], has({ action: 'restart' })),
  line('listTasksByIssue', ({ issue }) => [issue.id], includes({ agent_id: aText })),
  line('listAgentRunCounts', () => [], aList),
]
