import { expect, it, onTestFinished, vi } from 'vitest'
import { getRequestWorkspace, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { ApiError } from './api-error.ts'
import { createOnce, findAddedTo } from './create-once.ts'

interface Note {
  id: string
  text: string
}

/**
 * Simulates a server that already has a note with the same text. A request that is `lost` is handled, but its response
 * never arrives.
 */
function serve(responses: ('lost' | 'unreached' | ApiError | 'ok')[]) {
  const notes: Note[] = [{ id: 'old', text: 'Yes' }]
  const held = [...notes]
  const send = (text: string, scope: string) =>
    createOnce(
      [scope, text],
      async () => {
        const response = responses.shift()
        if (response instanceof ApiError) throw response
        const note = { id: `new ${notes.length}`, text }
        if (response !== 'unreached') notes.push(note)
        if (response !== 'ok') throw new TypeError('Failed to fetch')
        return note
      },
      findAddedTo(
        held,
        async () => notes,
        (note) => note.text === text,
      ),
    )
  return { notes, send }
}

it.each([
  { when: 'the response was lost', responses: ['lost', 'ok'] as const, ids: ['old', 'new 1'] },
  { when: 'the request never arrived', responses: ['unreached', 'ok'] as const, ids: ['old', 'new 1'] },
  { when: 'the server refused it', responses: [new ApiError('Full', 409, ''), 'ok'] as const, ids: ['old', 'new 1'] },
])('creates one record when somebody tries again after $when', async ({ when, responses, ids }) => {
  const { notes, send } = serve([...responses])
  await expect(send('Yes', when)).rejects.toThrow(/Failed to fetch|Full/)
  await expect(send('Yes', when)).resolves.toEqual({ id: 'new 1', text: 'Yes' })
  expect(notes.map(({ id }) => id)).toEqual(ids)
})

it('creates equal records that are wanted, and those that were changed before the retry', async () => {
  const { notes, send } = serve(['ok', 'ok', 'lost', 'ok'])
  await send('Yes', 'wanted')
  await send('Yes', 'wanted')
  await expect(send('No', 'wanted')).rejects.toThrow('Failed to fetch')
  await send('No, thanks', 'wanted')
  expect(notes.map(({ text }) => text)).toEqual(['Yes', 'Yes', 'Yes', 'No', 'No, thanks'])
})

it('asks again later when the server is still away', async () => {
  const create = vi.fn(async () => 'second')
  create.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const find = vi.fn(async () => 'first')
  find.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const attempt = () => createOnce(['still away'], create, find)
  await expect(attempt()).rejects.toThrow('Failed to fetch')
  await expect(attempt()).rejects.toThrow('Failed to fetch')
  await expect(attempt()).resolves.toBe('first')
  expect(create).toHaveBeenCalledTimes(1)
})

it('creates the record in the workspace of the retry, although the window has switched to another one', async () => {
  onTestFinished(() => setCurrentWorkspace(null, null))
  const create = vi.fn(async () => getRequestWorkspace().slug)
  create.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const attempt = () => createOnce(['switched'], create, async () => undefined)
  setCurrentWorkspace('acme', 'w1')
  await expect(attempt()).rejects.toThrow('Failed to fetch')
  const retry = attempt()
  setCurrentWorkspace('other', 'w2')
  await expect(retry).resolves.toBe('acme')
})
