/*
 * Checks when the rail's link back to the inbox keeps its selected notification and when it drops
 * it, for a loaded and for a missing inbox list.
 */
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { expect, it } from 'vitest'
import { inboxReturnHref } from './use-inbox-return-href.ts'

const item = (id: string, issue_id: string | null, archived = false) => ({ id, issue_id, archived }) as InboxItem
/**
 * A row is addressed by its issue if it has one and otherwise by its own id, so `x` and `n2` are
 * found. `old` is in the list but archived, and counts as gone.
 */
const held = [item('n1', 'x'), item('n2', null), item('n3', 'old', true)]

it.each([
  { href: '/w/inbox?issue=x', answer: '/w/inbox?issue=x' },
  { href: '/w/inbox?issue=n2', answer: '/w/inbox?issue=n2' },
  { href: '/w/inbox?issue=gone', answer: '/w/inbox' },
  { href: '/w/inbox?issue=old', answer: '/w/inbox' },
  { href: '/w/inbox?issue=gone&sort=new', answer: '/w/inbox?sort=new' },
  { href: '/w/inbox?issue=gone&view=archived', answer: '/w/inbox?issue=gone&view=archived' },
  { href: '/w/issues?issue=gone', answer: '/w/issues?issue=gone' },
  { href: '/w/inbox', answer: '/w/inbox' },
])('returns to $answer from $href', ({ href, answer }) => {
  expect(inboxReturnHref(href, '/w/inbox', held)).toBe(answer)
  // Without a loaded list nothing can be called archived, so each address comes back unchanged.
  expect(inboxReturnHref(href, '/w/inbox', undefined)).toBe(href)
})
