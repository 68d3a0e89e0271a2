import { expect, it } from 'vitest'
import type { ChatMessage, ChatMessagesPage } from '../types/chat.ts'
import { mergeNewestPage } from './merge-newest-page.ts'

/** Each letter is a message. The cursor is the page's first letter. */
const page = (letters: string): ChatMessagesPage => ({
  messages: Array.from(letters).map((id) => ({ id }) as ChatMessage),
  limit: 50,
  has_more: true,
  next_cursor: { id: letters[0] ?? '', created_at: '' },
})

it.each([
  { when: 'nothing was cached', before: '', pages: [], response: 'ab', merged: 'ab', cursor: 'a' },
  { when: 'a message is new', before: 'ab', pages: ['ab'], response: 'abc', merged: 'abc', cursor: 'a' },
  {
    when: 'the response starts within the page',
    before: 'abc',
    pages: ['abc'],
    response: 'cd',
    merged: 'abcd',
    cursor: 'a',
  },
  {
    when: 'the response reaches into an older page',
    before: 'abcd',
    pages: ['cd', 'ab'],
    response: 'bcde',
    merged: 'cde',
    cursor: 'c',
  },
  { when: 'an event added a message', before: 'ab', pages: ['abx'], response: 'ab', merged: 'abx', cursor: 'a' },
  { when: 'the server removed a message', before: 'abc', pages: ['abc'], response: 'ac', merged: 'ac', cursor: 'a' },
  { when: 'no cached message is left', before: 'ab', pages: ['abx'], response: 'yz', merged: 'yzx', cursor: 'y' },
])('shows "$merged" when $when', ({ before, pages, response, merged, cursor }) => {
  const result = mergeNewestPage(pages.map(page), page(before).messages, page(response))
  expect(result.messages.map(({ id }) => id).join('')).toBe(merged)
  expect(result.next_cursor?.id).toBe(cursor)
})
