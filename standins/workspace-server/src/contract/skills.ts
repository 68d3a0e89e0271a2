/*
 * Follows a skill through its versions, labels, imports and use by an agent, then does the same
 * for a tool server of the workspace. Version history is built up step by step: creating gives
 * version 1, updating gives version 2, and restoring version 1 adds a third entry instead of
 * removing one. The later updateSkill call with no changes must not add a fourth. Links to the
 * agent are checked before they are removed, so the agent_count of 1 has to be read before
 * removeAgentMcpServer.
 */
import { expect } from 'vitest'
import { zip } from '../testing/zip.ts'
import { aList, type At, aText, has, includes, line, refused } from './line.ts'

/**
 * The expected name 'Maps' comes from the front matter between the dashes, not from a file name.
 * The same archive is imported twice: the first import creates the skill, and the second, with
 * 'fail' as its way to handle a conflict, must give 409 because the name is taken. A Blob can be
 * read more than once, so sharing it between both entries works.
 */
const archive = new Blob([new Uint8Array(zip({ 'SKILL.md': '---\nname: Maps\n---\n\nRead the legend.\n' }))])

/**
 * The id of the skill from createSkill, which stays the same through updates and restores. It can
 * be used until deleteSkill. The skill imported from GitHub is kept separately as 'fetched',
 * because only that one has a source to refresh from; refreshing this one must give 422.
 */
const skill = ({ kept }: At) => kept('skill').id

/** Skills and tool servers of agents. */
export const skills = [
  line('createSkill', () => [{ name: 'Tone', description: 'How we write' }], has({ name: 'Tone' }), 'skill'),
  line('listSkills', () => [{ requireValidResponse: true }], includes({ name: 'Tone', created_by: aText })),
  line(
    'updateSkill',
    (at) => [skill(at), { content: 'Be brief.', files: [{ path: 'words.md', content: 'visit, not job' }] }],
    has({ content: 'Be brief.', files: [has({ path: 'words.md', id: aText })] }),
  ),
  line('listSkillVersions', (at) => [skill(at)], [
    has({ version: 2, source: 'update' }),
    has({ version: 1, source: 'create' }),
  ]),
  line('getSkillVersion', (at) => [skill(at), 2], has({ content: 'Be brief.' })),
  line('restoreSkillVersion', (at) => [skill(at), 1], has({ files: [] })),
  line('createLabel', () => [{ name: 'Writing', color: '#3366cc', resource_type: 'skill' }], has({}), 'label'),
  line(
    'attachLabelToResource',
    (at) => ['skill', skill(at), at.kept('label').id],
    has({ labels: [has({ name: 'Writing' })] }),
  ),
  line('listLabelsForResource', (at) => ['skill', skill(at)], has({ labels: [has({ name: 'Writing' })] })),
  line('getSkill', (at) => [skill(at)], has({ labels: [has({ name: 'Writing' })] })),
  line('detachLabelFromResource', (at) => ['skill', skill(at), at.kept('label').id], has({ labels: [] })),

  line('importSkillArchive', () => [archive], has({ name: 'Maps', content: aText })),
  refused('importSkillArchive', () => [archive, 'fail'], 409),
  line('updateSkill', (at) => [skill(at), {}], has({ name: 'Tone' })),
  line('listSkillVersions', (at) => [skill(at)], [
    has({ source: 'restore', restored_from_version: 1 }),
    has({}),
    has({}),
  ]),
  refused('updateSkill', (at) => [skill(at), { files: [{ path: '../x', content: '' }] }], 422),
  refused('importSkill', () => [{ url: 'https://code.example/skill' }], 422),
  line(
    'importSkill',
    () => [{ url: 'github.com/larkfield/field-notes' }],
    has({ name: 'field-notes', origin: { type: 'github', source_url: 'https://github.com/larkfield/field-notes' } }),
    'fetched',
  ),
  line(
    'refreshSkill',
    (at) => [at.kept('fetched').id],
    has({ content: expect.stringContaining('Edition 2.') as unknown }),
  ),
  refused('refreshSkill', (at) => [skill(at)], 422),
  line('setAgentRuntimeSkillEnabled', ({ agent, runtime }) => [
    agent.id,
    { runtime_id: runtime.id, root: '~/.practice', key: 'tone', name: 'Tone', enabled: false },
  ]),

  line('addAgentSkills', (at) => [at.agent.id, { skill_ids: [skill(at)] }]),
  line('setAgentSkillEnabled', (at) => [at.agent.id, skill(at), false]),
  line('getAgent', ({ agent }) => [agent.id], has({ skills: [has({ name: 'Tone', enabled: false })] })),
  line('setAgentSkills', ({ agent }) => [agent.id, { skill_ids: [] }]),
  line('removeAgentSkill', (at) => [at.agent.id, skill(at)]),
  line('deleteSkill', (at) => [skill(at)]),

  line(
    'createWorkspaceMcpServer',
    ({ workspace }) => [workspace.id, 'Search', { command: 'search', env: { KEY: 'x' } }],
    has({ name: 'Search', transport: 'stdio' }),
    'server',
  ),
  line(
    'updateWorkspaceMcpServer',
    ({ workspace, kept }) => [workspace.id, kept('server').id, { name: 'Find' }],
    has({ name: 'Find' }),
  ),
  line('addAgentMcpServer', ({ agent, kept }) => [agent.id, kept('server').id], [has({ enabled: true })]),
  line('setAgentMcpServerEnabled', ({ agent, kept }) => [agent.id, kept('server').id, false], [
    has({ enabled: false }),
  ]),
  line('listAgentMcpServers', ({ agent }) => [agent.id], [has({ name: 'Find' })]),
  line('listWorkspaceMcpServers', ({ workspace }) => [workspace.id], [has({ agent_count: 1 })]),
  line('removeAgentMcpServer', ({ agent, kept }) => [agent.id, kept('server').id]),
  line('deleteWorkspaceMcpServer', ({ workspace, kept }) => [workspace.id, kept('server').id]),
  line('listSkills', () => [], aList),
]
