/*
 * Takes one document and one folder through their whole life: creating, saving, moving, searching,
 * commenting and deleting. The responses stored as `folder`, `doc` and `thread` supply the ids for
 * later lines, so each must be created before the lines that use it. A comment that mentions the
 * agent also queues a run, which `listDocTaskRuns` finds by its thread.
 */
import { aText, has, includes, line } from './line.ts'

/**
 * The save passes the revision from the creation response as its base, so another save placed in
 * between would make that base outdated. Creating the document already counts as version 1. The
 * save right after it adds no second version: the list holds only number 1, and that version has
 * the saved text. Deleting the folder keeps the document, which the tree then shows with
 * `folderId: null`.
 */
export const docs = [
  line('createDocFolder', () => [{ title: 'Engineering' }], has({ title: 'Engineering', parentId: null }), 'folder'),
  line('renameDocFolder', ({ kept }) => [kept('folder').id, 'Build'], has({ title: 'Build' })),
  line('createDoc', () => [{ title: 'How sync works' }], has({ title: 'How sync works', versionCount: 1 }), 'doc'),
  line(
    'updateDoc',
    ({ kept }) => [kept('doc').id, { baseRevision: kept('doc').revision, content: 'It merges.' }],
    has({ content: 'It merges.', updatedByType: 'member' }),
    'saved',
  ),
  line('getDoc', ({ kept }) => [kept('doc').id], has({ content: 'It merges.' })),
  line('moveDoc', ({ kept }) => [kept('doc').id, kept('folder').id], has({ folderId: aText })),
  line('listDocTree', () => [], {
    docs: includes({ title: 'How sync works' }),
    folders: includes({ title: 'Build' }),
  }),
  line('searchDocs', () => [{ q: 'merges' }], has({ docs: includes({ matchedSnippet: 'It merges.' }) })),
  line('listDocVersions', ({ kept }) => [kept('doc').id], [has({ number: 1, authorType: 'member' })]),
  line('getDocVersion', ({ kept }) => [kept('doc').id, 1], has({ content: 'It merges.' })),
  line(
    'createDocCollabTicket',
    ({ kept }) => [kept('doc').id, { state: true }],
    has({ enabled: true, document: aText, token: aText, expiresAt: aText, state: aText }),
  ),

  line(
    'createDocComment',
    ({ kept, agent }) => [
      kept('doc').id,
      { content: `[@Relay](mention://agent/${agent.id}) how?`, anchorQuote: 'merges' },
    ],
    has({ id: aText, anchorQuote: 'merges' }),
    'thread',
  ),
  line(
    'createDocComment',
    ({ kept }) => [kept('doc').id, { content: 'By block', parentId: kept('thread').id }],
    has({ content: 'By block' }),
  ),
  line('listDocComments', ({ kept }) => [kept('doc').id], includes({ content: 'By block', parentId: aText })),
  line('listDocTaskRuns', ({ kept }) => [kept('doc').id], includes({ doc_thread_id: aText, status: 'queued' })),
  line('resolveDocComment', ({ kept }) => [kept('thread').id], has({ resolvedAt: aText })),
  line('unresolveDocComment', ({ kept }) => [kept('thread').id], has({ anchorQuote: 'merges' })),
  line('deleteDocComment', ({ kept }) => [kept('thread').id]),
  line('moveDocFolder', ({ kept }) => [kept('folder').id, null], has({ parentId: null })),
  line('deleteDocFolder', ({ kept }) => [kept('folder').id]),
  line('listDocTree', () => [], { docs: includes({ folderId: null }), folders: [] }),
  line('deleteDoc', ({ kept }) => [kept('doc').id]),
]
