/*
 * Checks which landmarks are listed for open and resolved threads, and which line of a comment
 * becomes its title. The two builders fill in just enough data, and a thread gets two replies
 * whose ids are its own id followed by 1 or 2.
 */
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { expect, it } from 'vitest'
import { buildItems, type MinimapThread } from './build-items.ts'
import { commentPreview } from './comment-preview.ts'

const entry = (id: string): TimelineEntry => ({
  type: 'comment',
  id,
  actor_type: 'member',
  actor_id: 'mira',
  created_at: '2026-01-01T09:00:00Z',
})
const thread = (id: string, resolved: boolean): MinimapThread => ({
  id,
  entry: entry(id),
  replies: [entry(`${id}1`), entry(`${id}2`)],
  participants: [],
  resolved,
})

it('lists the landmarks in page order, and the replies of a resolved thread once they are unfolded', () => {
  const threads = [thread('a', true), thread('b', false)]
  const idsOf = (unfolded: string[]) => buildItems('text', 'parts', threads, new Set(unfolded)).map(({ id }) => id)
  expect(idsOf([])).toEqual(['text', 'parts', 'a', 'b', 'b1', 'b2'])
  expect(idsOf(['a'])).toEqual(['text', 'parts', 'a', 'a1', 'a2', 'b', 'b1', 'b2'])
})

// The fourth row has no title because its fenced block is removed whole. The fifth keeps 89
// characters plus the ellipsis, which together make the limit of 90.
it.each([
  ['```ts\ncode\n```\n\n## The **fix**', 'The fix'],
  ['- [a link](https://x.example) and `code`', 'a link and code'],
  ['![](https://x.example/a.png)\n\n> Quoted', 'Quoted'],
  ['```\nonly code\n```', undefined],
  ['x'.repeat(200), `${'x'.repeat(89)}…`],
])('takes a title from %j', (markdown, title) => expect(commentPreview(markdown).title).toBe(title))
