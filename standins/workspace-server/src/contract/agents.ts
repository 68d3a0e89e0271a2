/*
 * Takes an agent and then a squad through their lives, as an ordered table of calls. Each line
 * names a client method, builds its arguments and may state the expected answer and a name to keep
 * it under. Later lines use the ids kept as 'scout' and 'squad', so those have to be created
 * first.
 */
import { aList, aText, has, includes, line } from './line.ts'

/**
 * The leader counts as a member: Crew has two members once the user is added and one after the
 * user is removed. listSquadBriefs still expects a single entry while there are two, namely that
 * of the leader.
 */
export const agents = [
  line('createAgent', () => [{ name: 'Scout' }], has({ id: aText, name: 'Scout' }), 'scout'),
  line(
    'listAgents',
    ({ workspace }) => [{ workspace_id: workspace.id, include_archived: true }],
    includes({ name: 'Scout' }),
  ),
  line('getAgent', ({ kept }) => [kept('scout').id], has({ name: 'Scout' })),
  line(
    'updateAgent',
    ({ kept }) => [kept('scout').id, { description: 'Looks ahead' }],
    has({ description: 'Looks ahead' }),
  ),
  line(
    'updateAgentEnv',
    ({ kept }) => [kept('scout').id, { custom_env: { REGION: 'north' } }],
    has({ custom_env: { REGION: 'north' } }),
  ),
  line('getAgentEnv', ({ kept }) => [kept('scout').id], has({ custom_env: { REGION: 'north' } })),
  line('listAgentActivity', () => [], aList),
  line('listAgentRunCounts', () => [], aList),
  line('archiveAgent', ({ kept }) => [kept('scout').id]),
  line('restoreAgent', ({ kept }) => [kept('scout').id]),
  line('listRuntimes', ({ workspace }) => [{ workspace_id: workspace.id }], aList),

  line('createSquad', ({ agent }) => [{ name: 'Crew', leader_id: agent.id }], has({ name: 'Crew' }), 'squad'),
  line('addSquadMember', ({ kept, me }) => [kept('squad').id, { member_type: 'member', member_id: me.id }]),
  line('listSquads', () => [], includes({ name: 'Crew', member_count: 2 })),
  line('listSquadMemberStatuses', ({ kept }) => [kept('squad').id], includes({ status: aText, active_issues: [] })),
  line('listSquadBriefs', ({ kept }) => [kept('squad').id], [has({ is_leader: true, brief: aText })]),
  line('removeSquadMember', ({ kept, me }) => [kept('squad').id, me.id]),
  line('getSquad', ({ kept }) => [kept('squad').id], has({ member_count: 1 })),
  line('updateSquad', ({ kept }) => [kept('squad').id, { description: 'Ahead' }], has({ description: 'Ahead' })),
  line('deleteSquad', ({ kept }) => [kept('squad').id]),
]
