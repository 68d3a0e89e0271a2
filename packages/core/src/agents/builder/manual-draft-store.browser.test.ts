import { expect, it } from 'vitest'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { readManualDraftEntry } from './manual-draft-store.ts'

it('finds the draft while the page that opens the workspace renders for the first time', () => {
  const entry = { runtimeId: 'tower', draft: { name: 'Scout' } }
  localStorage.setItem('quorvel_agent_drafts:acme', JSON.stringify({ state: { blank: entry }, version: 0 }))
  setCurrentWorkspace('acme', 'acme')
  expect(readManualDraftEntry('blank')).toMatchObject(entry)
})
