import { expect, it } from 'vitest'
import { nextWorkspaceForNewWindow, resolveWindowWorkspace } from './window-workspaces.ts'

const slugs = ['acme', 'rowing', 'garden']

it.each([
  { when: 'it was shown last', active: 'rowing', launch: 'acme', elsewhere: ['rowing'], is: 'rowing' },
  { when: 'the window was opened for it', active: null, launch: 'garden', elsewhere: [], is: 'garden' },
  { when: 'no other window has it', active: 'lost', launch: 'gone', elsewhere: ['acme'], is: 'rowing' },
  { when: 'all are shown', active: null, launch: undefined, elsewhere: slugs, is: 'acme' },
])('shows $is when $when', ({ is, ...choice }) => expect(resolveWindowWorkspace({ slugs, ...choice })).toBe(is))

it('opens a new window for a workspace that none shows', () => {
  expect(nextWorkspaceForNewWindow(slugs, 'acme', ['rowing'])).toBe('garden')
  expect(nextWorkspaceForNewWindow(slugs, 'acme', ['rowing', 'garden'])).toBeUndefined()
})
