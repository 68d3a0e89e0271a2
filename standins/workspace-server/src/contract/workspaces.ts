/*
 * Checks workspaces and pins, using a second workspace as a counterpart to the current one. Its
 * slug 'second' is already taken when the current workspace asks for it, which must give 409,
 * while a slug with spaces gives 400.
 */
import { aText, has, includes, line, refused } from './line.ts'

/**
 * Deleting the current workspace comes last, as other entries need its id. The final list must
 * then hold only 'second'. A pin is reordered by its own id but deleted by the type and id of its
 * item.
 */
export const workspaces = [
  line('listWorkspaces', () => [], includes({ slug: aText, issue_prefix: aText })),
  line(
    'createWorkspace',
    () => [{ name: 'Second', slug: 'second', issue_prefix: 'SEC' }],
    has({ slug: 'second' }),
    'second',
  ),
  line('updateWorkspace', ({ workspace }) => [workspace.id, { issue_prefix: 'NEW' }], has({ issue_prefix: 'NEW' })),
  line(
    'updateWorkspace',
    ({ workspace }) => [workspace.id, { context: 'We build boats.', description: 'Boats' }],
    has({ context: 'We build boats.', description: 'Boats' }),
  ),
  refused('updateWorkspace', ({ workspace }) => [workspace.id, { slug: 'second' }], 409),
  refused('updateWorkspace', ({ workspace }) => [workspace.id, { slug: 'Not an address' }], 400),
  line('setWorkspacePinned', ({ workspace }) => [workspace.id, true], has({ pinned_at: aText })),
  line('setWorkspacePinned', ({ workspace }) => [workspace.id, false], has({ pinned_at: null })),
  line('listMembers', ({ workspace }) => [workspace.id], includes({ role: 'owner', user_id: aText })),

  line('createPin', ({ issue }) => [{ item_type: 'issue', item_id: issue.id }], has({ position: 1 }), 'pin'),
  line('reorderPins', ({ kept }) => [{ items: [{ id: kept('pin').id, position: 1 }] }]),
  line('listPins', () => [], includes({ item_type: 'issue' })),
  line('deletePin', ({ issue }) => ['issue', issue.id]),

  line('deleteWorkspace', ({ workspace }) => [workspace.id]),
  line('listWorkspaces', () => [], [has({ slug: 'second' })]),
]
