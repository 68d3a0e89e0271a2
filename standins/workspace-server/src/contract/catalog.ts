import { aNumber, aText, has, includes, line } from './line.ts'

/** Labels, statuses, properties, projects and saved views. */
export const catalog = [
  line(
    'createLabel',
    () => [{ name: 'Ferry', color: '#3366cc', resource_type: 'issue' }],
    has({ name: 'Ferry' }),
    'label',
  ),
  line('listLabels', () => ['issue'], has({ labels: includes({ name: 'Ferry' }) })),
  line('attachLabel', ({ issue, kept }) => [issue.id, kept('label').id], has({ issue_revision: aNumber })),
  line('listIssueLabels', ({ issue }) => [issue.id], has({ labels: includes({ name: 'Ferry' }) })),
  line('detachLabel', ({ issue, kept }) => [issue.id, kept('label').id], has({ labels: [] })),
  line('updateLabel', ({ kept }) => [kept('label').id, { name: 'Ferries' }]),
  line('deleteLabel', ({ kept }) => [kept('label').id]),

  line('listIssueStatuses', () => [], has({ statuses: includes({ key: 'todo', category: 'unstarted' }) })),
  line(
    'createIssueStatus',
    () => [{ name: 'At sea', category: 'started' }],
    has({ name: 'At sea', key: aText }),
    'status',
  ),
  line('updateIssueStatus', ({ kept }) => [kept('status').id, { name: 'Ashore' }], has({ name: 'Ashore' })),
  line('archiveIssueStatus', ({ kept }) => [kept('status').id], has({ archived_at: aText })),

  line('createProperty', () => [{ name: 'Harbour', type: 'text' }], has({ name: 'Harbour' }), 'property'),
  line('listProperties', () => [], has({ properties: includes({ name: 'Harbour' }) })),
  line(
    'setIssueProperty',
    ({ issue, kept }) => [issue.id, kept('property').id, 'North'],
    has({ issue_revision: aNumber }),
  ),
  line('unsetIssueProperty', ({ issue, kept }) => [issue.id, kept('property').id], has({ properties: {} })),
  line(
    'createIssue',
    ({ kept }) => [{ title: 'With a harbour', properties: { [kept('property').id]: 'South' } }],
    has({ title: 'With a harbour' }),
  ),
  line('updateProperty', ({ kept }) => [kept('property').id, { description: 'Where it lies', archived: true }]),

  line(
    'createQuickAction',
    ({ agent }) => [{ name: 'Explain', prompt: 'Explain this', assignee_type: 'agent', assignee_id: agent.id }],
    has({ target_name: 'Relay', status: 'active' }),
    'action',
  ),
  line('updateQuickAction', ({ kept }) => [kept('action').id, { visibility: 'public' }], has({ visibility: 'public' })),
  line('runQuickAction', ({ issue, kept }) => [issue.id, kept('action').id], has({ trigger_outcomes: [has({})] })),
  line('listQuickActions', () => [], has({ quick_actions: [has({ use_count: 1 })] })),
  line('deleteQuickAction', ({ kept }) => [kept('action').id]),

  line('createProject', () => [{ title: 'North' }], has({ title: 'North' }), 'project'),
  line('listProjects', () => [], has({ projects: includes({ title: 'North' }) })),
  line('getProject', ({ kept }) => [kept('project').id], has({ issue_count: 0 })),
  line('updateProject', ({ kept }) => [kept('project').id, { status: 'in_progress' }], has({ status: 'in_progress' })),
  line('archiveProject', ({ kept }) => [kept('project').id], has({ archived_at: aText })),
  line('restoreProject', ({ kept }) => [kept('project').id], has({ title: 'North' })),
  line('deleteProject', ({ kept }) => [kept('project').id]),

  line(
    'createIssueView',
    () => [
      {
        name: 'Mine',
        scope_type: 'workspace',
        scope_id: null,
        scope_variant: null,
        visibility: 'private',
        definition_version: 1,
        query: {},
        display: {},
      },
    ],
    has({ name: 'Mine', revision: aNumber }),
    'view',
  ),
  line('listIssueViews', () => [{ scope_type: 'workspace' }], includes({ name: 'Mine' })),
  line(
    'updateIssueView',
    ({ kept }) => [kept('view').id, { name: 'Ours', expected_revision: kept('view').revision }],
    has({ name: 'Ours' }),
  ),
  line('deleteIssueView', ({ kept }) => [kept('view').id]),
  line('getIssueViewPreference', () => [{ scope_type: 'workspace' }], has({ updated_at: '' })),
  line(
    'putIssueViewPreference',
    () => [{ scope_type: 'workspace', prefs: { order: [] } }],
    has({ prefs: { order: [] } }),
  ),
]
