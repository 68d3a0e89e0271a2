import { ApiError } from '@quorvel/core/api/api-error.ts'
import { expect, it, vi } from 'vitest'
import { type TextDraft, TextSaves } from './text-saves.ts'

const conflict = () => new ApiError('Changed meanwhile', 409, 'Conflict', { code: 'revision_conflict' })

/** Simulates a server that stores one text. It refuses changes that are based on a different text than the stored one. */
function startServer(first: string) {
  const server = { text: first, isAway: false, sent: [] as TextDraft[], kept: null as TextDraft | null }
  const answers: (() => void)[] = []
  const saves = new TextSaves({
    read: () => server.text,
    remember: (draft) => void (server.kept = draft),
    send: async (draft) => {
      server.sent.push(draft)
      await new Promise<void>((resolve) => answers.push(resolve))
      if (server.isAway) throw new Error('No connection')
      if (draft.base !== server.text) throw conflict()
      server.text = draft.text
      return server.text
    },
  })
  const answer = async () => {
    answers.shift()!()
    await vi.waitFor(() => new Promise((resolve) => setTimeout(resolve)))
  }
  return { server, saves, answer }
}

it('sends one text at a time, and of what is written meanwhile only the newest', async () => {
  const { server, saves, answer } = startServer('a\n')
  for (const text of ['b', 'c', 'd']) saves.add({ text, base: 'a' })
  await answer()
  await answer()
  // Editors remove the line break at the end of the first text. The request must still contain it, because the server compares the exact
  // text.
  expect(server.sent).toMatchObject([
    { text: 'b', base: 'a\n' },
    { text: 'd', base: 'b' },
  ])
  expect(saves.getState()).toEqual({ unsaved: null, problem: null })
  expect(server.kept).toBeNull()

  // An editor doesn't take over the saved text while the user is typing in it. So its next change is still based on the first text.
  saves.look()
  saves.add({ text: 'e', base: 'a' })
  await answer()
  expect(server.text).toBe('e')
})

it('keeps words that somebody else has overtaken, until the person chooses', async () => {
  const { server, saves, answer } = startServer('a')
  saves.add({ text: 'mine', base: 'a' })
  server.text = 'theirs'
  await answer()
  expect(saves.getState()).toEqual({ unsaved: 'mine', problem: 'conflict' })

  saves.add({ text: 'mine, longer', base: 'a' })
  expect(server.sent).toHaveLength(1)
  expect(server.kept?.text).toBe('mine, longer')

  saves.keepMine()
  await answer()
  expect(server.text).toBe('mine, longer')
  expect(saves.getState().unsaved).toBeNull()
})

it('gives the person’s words up for those of somebody else', async () => {
  const { server, saves, answer } = startServer('a')
  saves.add({ text: 'mine', base: 'a' })
  server.text = 'theirs'
  await answer()
  saves.takeTheirs()
  expect([server.text, server.kept, saves.getState().unsaved]).toEqual(['theirs', null, null])
  saves.look()
  saves.add({ text: 'theirs and mine', base: 'theirs' })
  await answer()
  expect(server.text).toBe('theirs and mine')
})

it('tries again with the next change after a failure, and when asked', async () => {
  const { server, saves, answer } = startServer('a')
  server.isAway = true
  saves.add({ text: 'b', base: 'a' })
  saves.add({ text: 'c', base: 'a' })
  await answer()
  expect(saves.getState()).toEqual({ unsaved: 'c', problem: 'failed' })
  server.isAway = false
  saves.add({ text: 'd', base: 'a' })
  await answer()
  expect([server.text, saves.getState().unsaved]).toEqual(['d', null])

  server.isAway = true
  saves.look()
  saves.add({ text: 'e', base: 'd' })
  await answer()
  server.isAway = false
  saves.retry()
  saves.retry()
  await answer()
  expect([server.text, server.sent.length, saves.getState().unsaved]).toEqual(['e', 4, null])
})

it('does not take an own save for that of somebody else when the next one fails', async () => {
  const { server, saves, answer } = startServer('a')
  for (const text of ['b', 'c']) saves.add({ text, base: 'a' })
  await answer()
  server.isAway = true
  await answer()
  expect([server.text, server.kept, saves.getState().problem]).toEqual(['b', { text: 'c', base: 'b' }, 'failed'])
  server.isAway = false
  saves.retry()
  await answer()
  expect([server.text, saves.getState()]).toEqual(['c', { unsaved: null, problem: null }])
})

it('never overwrites what somebody else wrote while the server could not be reached', async () => {
  const { server, saves, answer } = startServer('a')
  server.isAway = true
  saves.add({ text: 'mine', base: 'a' })
  await answer()
  server.isAway = false
  server.text = 'theirs'
  saves.look()
  saves.retry()
  await answer()
  expect([server.text, saves.getState()]).toEqual(['theirs', { unsaved: 'mine', problem: 'conflict' }])
  saves.retry()
  expect(server.sent).toHaveLength(2)
})

it('knows the base of an editor that was opened over unsaved words', async () => {
  const { server, saves, answer } = startServer('a')
  server.isAway = true
  saves.add({ text: 'a b', base: 'a' })
  await answer()
  saves.add({ text: 'a b c', base: 'a b' })
  await answer()
  server.isAway = false
  saves.add({ text: 'a b c d', base: 'a b' })
  await answer()
  expect([server.text, saves.getState().problem]).toEqual(['a b c d', null])
})

it('takes up what an earlier page could not save, and sees when it was saved after all', async () => {
  const { server, saves, answer } = startServer('a')
  saves.add({ text: 'b', base: 'a' })
  // The request of the previous page has arrived late.
  server.text = 'b'
  await answer()
  expect([server.text, server.kept, saves.getState().problem]).toEqual(['b', null, null])
})
