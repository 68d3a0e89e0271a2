import { zip } from '../testing/zip.ts'
import { aNumber, aText, has, includes, line } from './line.ts'

const manifest = {
  key: 'checklist',
  name: 'Checklist',
  version: '1.0.0',
  scopes: ['issues:read'],
  config_schema: [{ key: 'colour' }, { key: 'key', type: 'secret' }],
  contributes: { surfaces: [{ key: 'panel', type: 'issue_panel', name: 'Checklist', file: 'index.html' }] },
}
const bundle = new Blob([new Uint8Array(zip({ 'plugin.json': JSON.stringify(manifest), 'index.html': '<p>Hello' }))])

/** Plugins, connected apps, and the services of others, of which this server says that they are not there. */
export const services = [
  line('publishPluginPackage', ({ workspace }) => [workspace.id, bundle], has({ name: 'Checklist' }), 'package'),
  line('listPluginPackages', ({ workspace }) => [workspace.id], has({ packages: includes({ versions: [has({})] }) })),
  line(
    'previewPlugin',
    ({ workspace, kept }) => [workspace.id, { version_id: kept('package').versions?.[0]?.id ?? '' }],
    has({ scopes: ['issues:read'], added_scopes: ['issues:read'], installed: false }),
  ),
  line(
    'installPlugin',
    ({ workspace, kept }) => [
      workspace.id,
      { version_id: kept('package').versions?.[0]?.id ?? '', granted_scopes: ['issues:read'] },
    ],
    has({ enabled: true, surfaces: [has({ key: 'panel' })] }),
    'plugin',
  ),
  line(
    'configurePlugin',
    ({ workspace, kept }) => [workspace.id, kept('plugin').id, { values: { colour: 'red', key: 'x' } }],
    has({ config: { colour: 'red' }, configured_secrets: ['key'] }),
  ),
  line(
    'listPluginInstallations',
    ({ workspace }) => [workspace.id],
    has({ plugins: [has({ plugin_key: 'checklist' })] }),
  ),
  line(
    'getPluginSurfaceLaunch',
    ({ workspace, kept }) => [workspace.id, kept('plugin').id, 'panel'],
    has({ url: aText, bridge_token: aText }),
  ),
  line(
    'callPluginAction',
    ({ kept, issue }) => [kept('plugin').id, { method: 'GET', path: '/context', issueId: issue.id }],
    has({ issue: has({ id: aText }) }),
  ),
  line(
    'invokePluginHook',
    ({ kept }) => [kept('plugin').id, 'sync', { trigger: 'manual' }],
    has({ status: 'refused', latency_ms: aNumber }),
  ),
  line('rotatePluginToken', ({ workspace, kept }) => [workspace.id, kept('plugin').id], has({ token: aText })),
  line('listPluginInvocations', ({ workspace, kept }) => [workspace.id, kept('plugin').id], []),
  line('listPluginMCPTools', ({ workspace, kept }) => [workspace.id, kept('plugin').id, 'tools'], []),
  line('setPluginEnabled', ({ workspace, kept }) => [workspace.id, kept('plugin').id, false], has({ enabled: false })),
  line('uninstallPlugin', ({ workspace, kept }) => [workspace.id, kept('plugin').id]),
  line('deletePluginPackage', ({ workspace, kept }) => [workspace.id, kept('package').id]),

  line('listAppCatalog', () => [], has({ apps: includes({ slug: 'practice_mail' }) })),
  line('connectApp', () => ['personal', 'practice_mail'], has({ redirect_url: aText })),
  line('getAppsOverview', () => [], has({ team: [], personal: [], can_manage: true, catalog_mode: 'all' })),
  line(
    'updateAgentApps',
    ({ agent }) => [agent.id, { apps: [{ toolkit_slug: 'practice_mail', account_scope: 'personal', level: 'write' }] }],
    has({ apps: [has({ agent_id: aText })] }),
  ),
  line('listAgentApps', ({ agent }) => [agent.id], has({ apps: [has({ toolkit_slug: 'practice_mail' })] })),
  line('getTeamAppImpact', () => ['practice_mail'], has({ agents: [], active_tasks: 0 })),
  line('listAppActivity', () => ['practice_mail', 'team'], has({ calls: [] })),
  line('listIssueAppCalls', ({ issue }) => [issue.id], has({ calls: [] })),
  line('listAppRequests', () => [], has({ requests: [] })),

  line('listIssueEnvironments', ({ issue }) => [issue.id], has({ environments: [], configs: [] })),
  line('listSlackInstallations', ({ workspace }) => [workspace.id], has({ configured: false, installations: [] })),
  line('listDingTalkGroups', ({ workspace }) => [workspace.id], has({ groups: [] })),
  line('listGitHubInstallations', ({ workspace }) => [workspace.id], has({ installations: [] })),
  line('getGitHubConnectURL', ({ workspace }) => [workspace.id], has({ configured: false })),
  line('listVCSConnections', ({ workspace }) => [workspace.id], has({ connections: [] })),
  line('getQoderConnection', ({ workspace }) => [workspace.id], has({ configured: false, available: false })),
  line('listCloudRuntimeNodes', () => [], []),
  line('listCloudBillingTopups', () => [], has({ items: [] })),
]
