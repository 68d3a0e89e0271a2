/*
 * Checks the Codex section through its visible controls, with a fake server that records the order
 * of the operations. The first test covers sharing, a failed send, a retry and typing during a
 * pending send; the second covers drafts when switching threads.
 */
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { CodexSessions } from './codex-sessions.tsx'

const button = (name: string) => page.getByRole('button', { name })

it('shares a thread before it writes into it, and clears only what was sent', async () => {
  const calls: unknown[] = []
  // Stands for the server's memory of the binding, so a later request for the bindings agrees with
  // the last change.
  let isBound = false
  const taken = Promise.withResolvers<void>()
  const thread = { id: 't1', name: 'Fix the wings' }
  const controlCodexSession = vi.fn((_id: string, operation: object) => {
    calls.push(operation)
    // The operation is recorded before the count is read. The first send follows the binding
    // entry, so the count is 2 and it fails; the retry makes it 3 and waits for `taken`; the last
    // send makes it 4 and finds `taken` already resolved.
    return calls.length < 3 ? Promise.reject(new Error('The machine is asleep')) : taken.promise
  })
  const listCodexSessions = vi.fn(() => Promise.resolve({ data: [thread], nextCursor: null }))
  await show(<CodexSessions wsId="acme" runtimeId="codex" />, {
    server: {
      listCodexSessions,
      listCodexSessionBindings: () => Promise.resolve(isBound ? [{ thread_id: 't1' }] : []),
      getCodexSession: () => Promise.resolve({ thread, messages: [{ role: 'assistant', text: 'Done.' }] }),
      setCodexSessionBinding: (_id: string, _thread: string, bound: boolean) => {
        calls.push({ bound })
        isBound = bound
        return Promise.resolve()
      },
      controlCodexSession,
    },
  })
  // Reading the machine's threads has to wait for the user's click on Open.
  expect(listCodexSessions).not.toHaveBeenCalled()
  await button('Open').click()
  await button('Fix the wings').click()
  const message = page.getByRole('textbox', { name: 'Message' })
  await message.fill('Once more')
  await button('Share and send').click()
  await expect.element(page.getByText('The machine is asleep')).toBeVisible()
  await expect.element(message).toHaveValue('Once more')
  await button('Send').click()
  // Typed while the retry is still pending, so the field now holds "Once more And the tail". On
  // success the sent part is cut off the front along with the space after it.
  await userEvent.type(message, ' And the tail')
  taken.resolve()
  await expect.element(button('Send')).toBeEnabled()
  await expect.element(message).toHaveValue('And the tail')
  await button('Send').click()
  await expect.element(message).toHaveValue('')
  const send = { action: 'send', thread_id: 't1', message: 'Once more' }
  // The binding appears once although three sends follow, because the failed send did not undo it
  // and the retry found the thread already shared.
  expect(calls).toEqual([{ bound: true }, send, send, { ...send, message: 'And the tail' }])
})

it('keeps an unsent message by its thread', async () => {
  // The name doubles as the id, so the two threads have different draft keys.
  const threads = ['Fix the wings', 'Paint the tail'].map((name) => ({ id: name, name }))
  await show(<CodexSessions wsId="acme" runtimeId="codex" />, {
    server: {
      listCodexSessions: () => Promise.resolve({ data: threads, nextCursor: null }),
      listCodexSessionBindings: () => Promise.resolve([]),
      getCodexSession: (_id: string, id: string) =>
        Promise.resolve({ thread: threads.find((thread) => thread.id === id), messages: [] }),
    },
  })
  const message = page.getByRole('textbox', { name: 'Message' })
  await button('Open').click()
  await button('Fix the wings').click()
  await message.click()
  await userEvent.keyboard('Once more')
  await button('Paint the tail').click()
  // The new thread starts empty, which shows that the draft did not move along with the selection.
  await expect.element(message).toHaveValue('')
  await button('Fix the wings').click()
  await expect.element(message).toHaveValue('Once more')
})
