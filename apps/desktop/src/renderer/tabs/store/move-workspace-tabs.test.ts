import { expect, it } from 'vitest'
import { moveWorkspaceTabs } from './move-workspace-tabs.ts'
import { seedGroup } from './tab-group.ts'
import type { TabState } from './tab-types.ts'

it('keeps the tabs of a workspace whose slug has changed, at their new addresses', () => {
  const group = seedGroup('fen', '/fen/settings?tab=workspace')
  const tab = group.tabs[0]!
  tab.history = { stack: ['/fen/issues', tab.url], index: 1 }
  tab.memento.scroll['/fen/settings::settings'] = { top: 300 }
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
