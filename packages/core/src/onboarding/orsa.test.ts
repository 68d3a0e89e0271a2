/*
 * Tests who is offered the assistant, and which content language a reader gets.
 */
import { expect, it } from 'vitest'
import type { Agent } from '../types/agent.ts'
import { memberNeedsOrsaSetup, pickContentLang } from './orsa.ts'

const agent = (id: string, fields: Partial<Agent> = {}): Agent => ({ id, workspace_id: 'ws', name: id, ...fields })

it('offers the assistant to whoever has never talked to one, archived ones included', () => {
  // `fern` has no template and is an ordinary agent, so a chat with it doesn't count.
  const agents = [agent('fern'), agent('orsa', { template: 'orsa', archived_at: '2026-01-01' })]
  expect(memberNeedsOrsaSetup(agents, [{ agent_id: 'fern' }])).toBe(true)
  expect(memberNeedsOrsaSetup(agents, [{ agent_id: 'orsa' }])).toBe(false)
})

// French is a supported locale without onboarding content, so it falls back to English like the
// unknown `xx`.
it.each([
  ['zh-TW', 'zh'],
  ['ja-JP', 'ja'],
  ['ko', 'ko'],
  ['fr', 'en'],
  ['xx', 'en'],
])('speaks to a reader of %s in %s', (language, content) => expect(pickContentLang(language)).toBe(content))
