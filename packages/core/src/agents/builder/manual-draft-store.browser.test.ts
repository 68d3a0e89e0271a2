/*
 * Checks the store of manual drafts in a browser with real local storage: reading an entry that
 * was saved earlier, and deciding whether drafts contain text that would be lost.
 */
import { expect, it } from 'vitest'
import { hasUnsentText } from '../../drafts/draft-cleanup.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { EMPTY_AGENT_DRAFT } from './agent-draft.ts'
import { readManualDraftEntry, useManualAgentDraftStore } from './manual-draft-store.ts'
import { toStoredAgentDraft } from './stored-agent-draft.ts'

it('finds the draft while the page that opens the workspace renders for the first time', () => {
  const entry = { runtimeId: 'tower', draft: { name: 'Scout' } }
  // Storage is filled before the workspace is set, and the entry is read right after it, without
  // waiting. The draft has a name only, because reading fills in the other fields.
  localStorage.setItem('quorvel_agent_drafts:acme', JSON.stringify({ state: { blank: entry }, version: 0 }))
  setCurrentWorkspace('acme', 'acme')
  expect(readManualDraftEntry('blank')).toMatchObject(entry)
})

it.each([
  { prompt: '', isText: false },
  { prompt: 'Read the logs', isText: true },
])('a draft with only the conversation starter "$prompt" is unsent text: $isText', ({ prompt, isText }) => {
  // The label stays empty, so the prompt alone decides the result.
  const draft = toStoredAgentDraft({ ...EMPTY_AGENT_DRAFT, conversationStarters: [{ label: '', prompt }] }, null)
  useManualAgentDraftStore.setState({ byOwner: { blank: { runtimeId: 'tower', draft } } })
  expect(hasUnsentText()).toBe(isText)
})
