import { expect, it } from 'vitest'
import { nextWorkspaceForNewWindow } from './window-workspaces.ts'

const slugs = ['acme', 'rowing', 'garden']

it('opens a new window for a workspace that none shows', () => {
  expect(nextWorkspaceForNewWindow(slugs, 'acme', ['rowing'])).toBe('garden')
  expect(nextWorkspaceForNewWindow(slugs, 'acme', ['rowing', 'garden'])).toBeUndefined()
})
