/*
 * Exercises one runtime from listing to deletion. Slow operations come in pairs: an initiate call
 * answers 'pending' and its result is kept, then a get call passes the kept id to read the
 * outcome. Model listing, local skills, skill import and updates all work this way. Some entries
 * prove the effect of others: the imported 'Slow phones' appears in listSkills, and
 * getActiveUpdate is null before initiateUpdate but has target version 2.0.0 after it. The runtime
 * is deleted near the end, so an entry that needs it must come before
 * unbindAgentsAndDeleteRuntime.
 */
import { RuntimeUsageSchema } from '@quorvel/core/api/endpoints/usage.ts'
import { z } from 'zod'
import { aList, aText, has, includes, line, refused, type At } from './line.ts'

/**
 * The id comes from the shared context rather than from a kept result, so these entries don't
 * depend on an earlier one to supply it. Ids of started operations are different:
 * at.kept('update').id, for example, exists only after initiateUpdate has run. The last entry
 * still uses this id once the runtime is deleted, and expects 404 for it.
 */
const machine = ({ runtime }: At) => runtime.id

/** Runtimes and their usage. */
export const runtimes = [
  line('listRuntimes', ({ workspace }) => [{ workspace_id: workspace.id }], includes({ provider: 'practice' })),
  line('updateRuntime', (at) => [machine(at), { custom_name: 'Shelf' }], has({ custom_name: 'Shelf' })),
  line('initiateListModels', (at) => [machine(at)], has({ status: 'pending', models: [] }), 'models'),
  line('getListModelsResult', (at) => [machine(at), at.kept('models').id], has({ supported: true })),
  line('initiateListLocalSkills', (at) => [machine(at)], has({ status: 'pending' }), 'local'),
  line('getListLocalSkillsResult', (at) => [machine(at), at.kept('local').id], has({ id: aText })),
  line(
    'initiateImportLocalSkill',
    (at) => [machine(at), { skill_key: 'slow-phones', name: 'Slow phones', supports_conflict: true }],
    has({ status: 'pending' }),
    'import',
  ),
  line('getImportLocalSkillResult', (at) => [machine(at), at.kept('import').id], has({ id: aText })),
  line('listSkills', () => [], includes({ name: 'Slow phones' })),

  line('getActiveUpdate', (at) => [machine(at)], null),
  line('initiateUpdate', (at) => [machine(at), '2.0.0'], has({ status: 'pending', cancellable: true }), 'update'),
  line('getActiveUpdate', (at) => [machine(at)], has({ target_version: '2.0.0' })),
  line('getUpdateResult', (at) => [machine(at), at.kept('update').id], has({ target_version: '2.0.0' })),
  line('cancelUpdate', (at) => [machine(at), at.kept('update').id], has({ status: 'cancelled' })),

  line(
    'createRuntimeProfile',
    ({ workspace }) => [
      workspace.id,
      { display_name: 'Mine', runtime_type: 'codex', command_name: 'agent', fixed_args: ['--fast'] },
    ],
    has({ display_name: 'Mine', protocol_family: 'codex', enabled: true }),
    'profile',
  ),
  line(
    'updateRuntimeProfile',
    ({ workspace, kept }) => [workspace.id, kept('profile').id, { description: 'Quick' }],
    has({ description: 'Quick' }),
  ),
  line('listRuntimeProfiles', ({ workspace }) => [workspace.id], [has({ fixed_args: ['--fast'] })]),
  line('deleteRuntimeProfile', ({ workspace, kept }) => [workspace.id, kept('profile').id]),

  line('getRuntimeUsage', (at) => [machine(at), { days: 7, tz: 'Europe/Oslo' }], aList),
  line('getRuntimeUsageByAgent', (at) => [machine(at)], aList),
  line('getRuntimeUsageByHour', (at) => [machine(at)], aList),
  line(
    'fetchDashboardRows',
    () => ['/api/dashboard/daily-usage', { days: 7, tz: 'Europe/Oslo' }, z.array(RuntimeUsageSchema), 'daily usage'],
    aList,
  ),
  line('getRuntimeRateLimits', (at) => [machine(at)], { rate_limits: null }),

  line('createAgentBuilderSession', (at) => [{ runtime_id: machine(at) }], has({ session_id: aText }), 'builder'),
  line('saveAgentBuilderDraft', ({ kept }) => [kept('builder').session_id ?? '', { name: 'Otis' }]),
  line('listAgentBuilderSessions', () => [], [has({ draft: has({ name: 'Otis' }), runtime_id: aText })]),
  line(
    'switchAgentBuilderRuntime',
    (at) => [at.kept('builder').session_id ?? '', { runtime_id: machine(at) }],
    has({ runtime_id: aText }),
  ),
  line('listChatSessions', () => [], []),

  line('revokeRuntimeWorkspaceAccess', (at) => [machine(at), [], [], []]),
  line('unbindAgentsAndDeleteRuntime', (at) => [machine(at), []]),
  refused('deleteRuntime', (at) => [machine(at)], 404),
]
