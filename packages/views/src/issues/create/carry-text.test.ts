import { openIssueDraft, useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { beforeEach, expect, it } from 'vitest'
import { carryText } from './carry-text.ts'

const draft = openIssueDraft()
const texts = () => {
  const { manual, agent } = draft.get()
  return [manual.title, manual.description, agent.prompt]
}
beforeEach(() => useIssueDraftStore.getState().clearDraft())

it('keeps a title that was written after the prompt was carried over, and a prompt that continues the title', () => {
  draft.setAgent({ prompt: 'It leaks' })
  carryText(draft, 'manual')
  draft.setManual({ title: 'Rain gauge' })
  carryText(draft, 'agent')
  expect(texts()).toEqual(['Rain gauge', 'It leaks', 'Rain gauge\n\nIt leaks'])

  useIssueDraftStore.getState().clearDraft()
  draft.setManual({ title: 'Rain gauge' })
  carryText(draft, 'agent')
  draft.setAgent({ prompt: 'Rain gauge leaks' })
  carryText(draft, 'manual')
  carryText(draft, 'agent')
  expect(texts()).toEqual(['Rain gauge', 'Rain gauge leaks', 'Rain gauge leaks'])
})

it('never replaces what was written in the other mode', () => {
  draft.setManual({ title: 'Rain gauge', description: 'Leaks' })
  draft.setAgent({ prompt: 'Paint the shed' })
  carryText(draft, 'agent')
  carryText(draft, 'manual')
  expect(texts()).toEqual(['Rain gauge', 'Leaks', 'Paint the shed'])

  draft.setAgent({ prompt: '' })
  carryText(draft, 'agent')
  draft.setManual({ description: 'Leaks badly' })
  draft.setAgent({ prompt: 'Paint the shed' })
  carryText(draft, 'manual')
  carryText(draft, 'agent')
  expect(texts()).toEqual(['Rain gauge', 'Leaks badly', 'Paint the shed'])
})
