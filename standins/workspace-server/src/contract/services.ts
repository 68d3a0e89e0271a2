/*
 * Covers two groups of calls in order. A plugin package is published, previewed, installed,
 * configured, used, switched off, uninstalled and finally deleted, with 'package' and 'plugin' as
 * the kept results that link these steps. Connected apps follow: a personal account is connected
 * and disconnected, requests are approved or rejected, and a team request for practice_mail is
 * made, listed and dismissed. The last overview expects empty lists for personal and team
 * requests, so it depends on both the disconnection and the dismissal before it.
 */
import { zip } from '../testing/zip.ts'
import { insert } from '../engine/write.ts'
import { records } from '../engine/records.ts'
import { aNumber, type At, aText, has, includes, line, refused } from './line.ts'

/**
 * Many expectations below repeat values from here, so change them together. The scope
 * 'issues:read' returns in the preview and is granted at installation, the surface key 'panel' is
 * used to launch it, and its file must match a name in the bundle. The two config keys show how
 * secrets differ: configuring colour 'red' and key 'x' returns only colour in config, while 'key'
 * is merely named in configured_secrets.
 */
const manifest = {
  key: 'checklist',
  name: 'Checklist',
  version: '1.0.0',
  scopes: ['issues:read'],
  config_schema: [{ key: 'colour' }, { key: 'key', type: 'secret' }],
  contributes: { surfaces: [{ key: 'panel', type: 'issue_panel', name: 'Checklist', file: 'index.html' }] },
}
/**
 * The manifest goes in as plugin.json, next to the index.html that its surface points to. The
 * archive is built once, when the module loads, so later changes to the manifest object would not
 * reach it.
 */
const bundle = new Blob([new Uint8Array(zip({ 'plugin.json': JSON.stringify(manifest), 'index.html': '<p>Hello' }))])

/** Creates an agent's request directly, because clients can't create one. */
const request = ({ store, workspace, me }: At) =>
  insert({ store }, records('app_request'), { workspace_id: workspace.id, owner_id: me.id, status: 'pending' }).id
/**
 * Asks the server each time, because no entry keeps the connected account. It needs at least one
 * personal connection, or reading the id throws. Both callers run between the connection made for
 * getPersonalAppImpact and the end of disconnectApp.
 */
const account = async ({ api }: At) => (await api.getAppsOverview()).personal[0]!.id

/** Plugins, connected apps, and external services that this server doesn't have. */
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
  line('approvePluginMCPTools', ({ workspace, kept }) => [workspace.id, kept('plugin').id, 'tools', []], has({})),
  refused('publishLocalPluginPackage', ({ workspace }) => [workspace.id, '../elsewhere'], 422),
  line('setPluginEnabled', ({ workspace, kept }) => [workspace.id, kept('plugin').id, false], has({ enabled: false })),
  line('uninstallPlugin', ({ workspace, kept }) => [workspace.id, kept('plugin').id]),
  line('deletePluginPackage', ({ workspace, kept }) => [workspace.id, kept('package').id]),

  line('listAppCatalog', () => [], has({ apps: includes({ slug: 'practice_mail' }) })),
  line('connectApp', () => ['personal', 'practice_mail'], has({ redirect_url: aText })),
  line(
    'getPersonalAppImpact',
    async (at) => {
      // Opening the redirect URL comes before the account lookup, which needs a connected account
      // to find. The earlier connectApp entry only checks that a URL comes back. An HTTP error
      // status doesn't make fetch throw, so a failed connection would first show up as a missing
      // account in the next step.
      await fetch((await at.api.connectApp('personal', 'practice_tables')).redirect_url)
      // Awaited here, since the argument list needs the id itself and not a promise.
      return [await account(at)]
    },
    has({ agents: [], active_tasks: 0 }),
  ),
  line('updateAppRules', () => ['practice_tables', 'personal', [{ action_class: 'delete', policy: 'ask' }]]),
  line('disconnectApp', async (at) => ['personal', await account(at)]),
  line('updateAppSettings', () => [{ catalog_mode: 'all', allowed_toolkits: [] }]),
  line('approveAppRequest', (at) => [request(at)], has({ status: 'approved' })),
  line('rejectAppRequest', (at) => [request(at), 'Not now'], has({ status: 'rejected' })),
  line('requestTeamApp', ({ agent }) => ['practice_mail', agent.id]),
  line(
    'listAppRequests',
    () => [],
    has({ requests: includes({ kind: 'connect', toolkit_slug: 'practice_mail', can_decide: true }) }),
  ),
  line('getAppsOverview', () => [], has({ team_requests: [has({ toolkit_slug: 'practice_mail', agent_ids: [] })] })),
  line('dismissTeamAppRequests', () => ['practice_mail']),
  line(
    'getAppsOverview',
    () => [],
    has({ team_requests: [], team: [], personal: [], can_manage: true, catalog_mode: 'all' }),
  ),
  line(
    'updateAgentApps',
    ({ agent }) => [agent.id, { apps: [{ toolkit_slug: 'practice_mail', account_scope: 'personal', level: 'write' }] }],
    has({ apps: [has({ agent_id: aText })] }),
  ),
  line('listAgentApps', ({ agent }) => [agent.id], has({ apps: [has({ toolkit_slug: 'practice_mail' })] })),
  line('getTeamAppImpact', () => ['practice_mail'], has({ agents: [], active_tasks: 0 })),
  line('listAppActivity', () => ['practice_mail', 'team'], has({ calls: [] })),
  line('listIssueAppCalls', ({ issue }) => [issue.id], has({ calls: [] })),
]
