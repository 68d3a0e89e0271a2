/*
 * Checks that stored addresses follow a workspace when its slug or its issue prefix changes. Each
 * test fills a tab's URL, history and scroll positions, because an address that is missed in one
 * of them would point to a page that no longer exists.
 */
import { expect, it } from 'vitest'
import { moveWorkspaceTabs, updateIssuePrefix } from './move-workspace-tabs.ts'
import { seedGroup } from './tab-group.ts'
import type { TabState } from './tab-types.ts'

it('keeps the tabs of a workspace whose slug has changed, at their new addresses', () => {
  const group = seedGroup('fen', '/fen/settings?tab=workspace')
  const tab = group.tabs[0]!
  tab.history = { stack: ['/fen/issues', tab.url], index: 1 }
  tab.memento.scroll['/fen/settings::settings'] = { top: 300 }
  // This slug begins with the one that moves. Its group must stay the same object, which proves
  // that `/fens/…` isn't taken for a page inside `/fen`.
  const other = seedGroup('fens')
  const state: TabState = {
    activeWorkspaceSlug: 'fen',
    byWorkspace: { fen: group, fens: other },
    mountGeneration: 0,
    tabAttention: null,
  }
  const { activeWorkspaceSlug, byWorkspace = {} } = moveWorkspaceTabs(state, 'fen', 'moor')
  expect([activeWorkspaceSlug, Object.keys(byWorkspace)]).toEqual(['moor', ['fens', 'moor']])
  expect(byWorkspace['fens']).toBe(other)
  expect(byWorkspace['moor']?.tabs).toMatchObject([
    {
      id: tab.id,
      url: '/moor/settings?tab=workspace',
      history: { stack: ['/moor/issues', '/moor/settings?tab=workspace'], index: 1 },
      memento: { scroll: { '/moor/settings::settings': { top: 300 } } },
    },
  ])
})

it('finds the issues of tabs again after a change of the issue prefix', () => {
  const group = seedGroup('fen', '/fen/issues/ZED-482#comment-1')
  const tab = group.tabs[0]!
  // The middle entry has no issue number and must come through unchanged.
  tab.history = { stack: ['/fen/issues/ZED-9', '/fen/issues', tab.url], index: 2 }
  tab.memento.scroll['/fen/issues/ZED-482::page'] = { top: 300 }
  const state: TabState = {
    activeWorkspaceSlug: 'fen',
    byWorkspace: { fen: group },
    mountGeneration: 0,
    tabAttention: null,
  }
  // The prefix is still the same, so the result is an empty patch and not a rebuilt group.
  expect(updateIssuePrefix(state, { slug: 'fen', issue_prefix: 'ZED' })).toEqual({})
  const { byWorkspace = {} } = updateIssuePrefix(state, { slug: 'fen', issue_prefix: 'NEU' })
  expect(byWorkspace['fen']?.tabs).toMatchObject([
    {
      url: '/fen/issues/NEU-482#comment-1',
      history: { stack: ['/fen/issues/NEU-9', '/fen/issues', '/fen/issues/NEU-482#comment-1'], index: 2 },
      memento: { scroll: { '/fen/issues/NEU-482::page': { top: 300 } } },
    },
  ])
})
