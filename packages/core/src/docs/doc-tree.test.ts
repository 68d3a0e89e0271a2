import { expect, it } from 'vitest'
import type { DocComment, DocFolder, DocSummary } from '../api/endpoints/docs.ts'
import type { AgentTask, AgentTaskStatus } from '../types/task.ts'
import type { MemberRole } from '../types/workspace.ts'
import { canDeleteDoc } from './can-delete-doc.ts'
import { docThreadRuns, docThreadsOf } from './doc-threads.ts'
import { branchesOf, canDropInto, flattenFolders } from './doc-tree.ts'

const folder = (id: string, parentId: string | null = null, title = id): DocFolder => ({ id, parentId, title })
const doc = (id: string, folderId: string | null = null) => ({ id, folderId, title: id }) as DocSummary

const folders = [folder('a'), folder('b', 'a'), folder('c', 'b'), folder('x', 'y'), folder('y', 'x')]

it('lists the direct children of a folder, and none of a loop at the top', () => {
  const branch = branchesOf({ folders, docs: [doc('1'), doc('2', 'b')] })
  expect(branch(null)).toEqual({ folders: [folders[0]], docs: [doc('1')] })
  expect(branch('b')).toEqual({ folders: [folders[2]], docs: [doc('2', 'b')] })
})

it.each([
  { what: 'a folder into itself', item: folders[0]!, to: 'a', may: false },
  { what: 'a folder into one far below it', item: folders[0]!, to: 'c', may: false },
  { what: 'a folder to the top level', item: folders[2]!, to: null, may: true },
  { what: 'a folder where it is', item: folders[2]!, to: 'b', may: false },
])('answers whether a drop moves $what', ({ item, to, may }) => {
  expect(canDropInto({ kind: 'folder', item }, to, folders)).toBe(may)
})

it('sorts folders by title, numbers by their value, and lists those without a known parent at the top', () => {
  const listed = flattenFolders([
    folder('1', null, 'Part 10'),
    folder('2', null, 'part 2'),
    folder('3', '1', 'Below'),
    folder('4', 'gone', 'Élan'),
    folder('5', '6'),
    folder('6', '5'),
  ])
  expect(listed.map(({ folder: { title }, depth }) => `${depth} ${title}`)).toEqual([
    '0 Élan',
    '0 part 2',
    '0 Part 10',
    '1 Below',
  ])
})

it.each<[string, 'member' | 'agent' | 'system', string, MemberRole | null, boolean]>([
  ['a guest their own', 'member', 'me', 'guest', false],
  ['a member their own', 'member', 'me', 'member', true],
  ['a member that of somebody else', 'member', 'ana', 'member', false],
  ['a member that of their agent', 'agent', 'mine', 'member', true],
  ['a member that of another agent', 'agent', 'hers', 'member', false],
  ['an admin what the system made', 'system', '', 'admin', true],
  ['somebody outside their own', 'member', 'me', null, false],
])('decides whether %s document may be deleted', (_, createdByType, createdById, role, may) => {
  const agents = [
    { id: 'mine', owner_id: 'me' },
    { id: 'hers', owner_id: 'ana' },
  ]
  expect(canDeleteDoc({ createdByType, createdById }, 'me', role, agents)).toBe(may)
})

it('shows active runs of a discussion, and a failure only while the agent has no newer run there', () => {
  const run = (id: string, agent_id: string, status: AgentTaskStatus, doc_thread_id = 't') =>
    ({ id, agent_id, status, doc_thread_id }) as AgentTask
  const runs = [
    run('6', 'fern', 'running'),
    run('5', 'otis', 'failed'),
    run('4', 'fern', 'failed'),
    run('3', 'atlas', 'completed'),
    run('2', 'atlas', 'failed'),
    run('1', 'pico', 'queued', 'other'),
  ]
  expect(docThreadRuns(runs, 't').map(({ id }) => id)).toEqual(['5', '6'])
})

it('groups messages into discussions, in the order in which they were written', () => {
  const say = (id: string, minute: number, parentId?: string) =>
    ({ id, parentId, createdAt: new Date(minute * 60_000).toISOString() }) as DocComment
  const threads = docThreadsOf([say('b', 2), say('a2', 4, 'a'), say('a', 1), say('a1', 3, 'a'), say('lost', 5, 'gone')])
  expect(threads.map(({ root, replies }) => [root.id, ...replies.map(({ id }) => id)])).toEqual([
    ['a', 'a1', 'a2'],
    ['b'],
  ])
})
