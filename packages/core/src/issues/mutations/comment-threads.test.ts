/*
 * Checks the pure functions that delete, resolve and reopen comments in an array of timeline
 * entries. Each case is written as a short string, which `timeline` turns into entries and
 * `namesOf` turns back, so the state before and after can be read as text.
 */
import { describe, expect, it } from 'vitest'
import type { TimelineEntry } from '../../types/comment.ts'
import {
  applyCommentDeletion,
  collectThreadCommentIds,
  removeCommentSubtree,
  reopenComment,
  resolveInThread,
} from './comment-threads.ts'

const NOW = '2026-02-03T04:05:06.000Z'

/** "b>a" is a reply to a. An upper-case name is a deleted comment that is kept because of its replies. */
const timeline = (text: string): TimelineEntry[] =>
  text.split(' ').map((word) => {
    // Only the id is lower-cased, so a deleted parent is still referred to in lower case, as in "A
    // b>a". Without ">" the parent is undefined and becomes null, which makes the comment a root.
    const [name = '', parent] = word.split('>')
    return {
      type: 'comment',
      id: name.toLowerCase(),
      parent_id: parent ?? null,
      actor_type: 'member',
      actor_id: 'ann',
      created_at: NOW,
      content: 'Text',
      deleted_at: name === name.toUpperCase() ? NOW : null,
    }
  })
const namesOf = (entries: TimelineEntry[]) =>
  entries.map(({ id, deleted_at }) => (deleted_at ? id.toUpperCase() : id)).join(' ')

// In "c>b b>a a d" one pass over the entries isn't enough: the first finds b through a, and only
// the second finds c through b.
it.each([
  { of: 'a reply', held: 'a b>a c>b d', removed: 'b', left: 'a d' },
  { of: 'a root whose replies come first', held: 'c>b b>a a d', removed: 'a', left: 'd' },
  { of: 'an unknown comment', held: 'a b>a', removed: 'x', left: 'a b' },
])('removing $of takes all that answers it', ({ held, removed, left }) => {
  expect(namesOf(removeCommentSubtree(timeline(held), removed))).toBe(left)
})

it.each([
  { when: 'it has replies', held: 'a b>a', deleted: 'a', left: 'A b' },
  { when: 'it was the last reply of a deleted one', held: 'A b>a c', deleted: 'b', left: 'c' },
  { when: 'it was the last reply of a deleted chain', held: 'A B>a c>b', deleted: 'c', left: '' },
  { when: 'a living comment is above', held: 'a B>a c>b', deleted: 'c', left: 'a' },
  { when: 'its deleted parent has another reply', held: 'A b>a c>a', deleted: 'b', left: 'A c' },
])('a deletion that keeps replies leaves "$left" when $when', ({ held, deleted, left }) => {
  const entries = applyCommentDeletion(timeline(held), deleted, NOW)
  expect(namesOf(entries)).toBe(left)
  // A comment that stays as a placeholder must have lost its text. If it was removed altogether,
  // the filter finds nothing and this holds as well.
  expect(entries.filter(({ id, content }) => id === deleted && content !== '')).toEqual([])
})

describe('a thread', () => {
  it('is found from any of its comments, also when they answer in a circle', () => {
    const entries = timeline('a b>a c>b d>a x y>x')
    for (const id of ['a', 'c', 'd'])
      expect([...collectThreadCommentIds(entries, id)].toSorted()).toEqual(['a', 'b', 'c', 'd'])
    // Neither comment is a root here, so the walk upwards has to stop at a comment it has already
    // seen.
    expect(collectThreadCommentIds(timeline('a>b b>a'), 'a').size).toBe(2)
  })

  it('has one resolution at most, which moves to the comment resolved last', () => {
    const resolvedIn = (entries: TimelineEntry[]) => entries.filter((entry) => entry.resolved_at).map(({ id }) => id)
    const first = resolveInThread(timeline('a b>a c>b x'), 'a', NOW)
    const other = resolveInThread(first, 'x', NOW)
    // Resolving c clears the mark of a, which is in the same thread. The mark of x stays because x
    // is a thread of its own.
    expect(resolvedIn(resolveInThread(other, 'c', NOW))).toEqual(['c', 'x'])
    expect(resolvedIn(reopenComment(other, 'a'))).toEqual(['x'])
  })
})
