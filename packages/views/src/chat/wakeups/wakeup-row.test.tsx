/*
 * Checks in a real browser that a refused cancellation is still reported after the Cancel button,
 * which started it, has gone from the page.
 */
import { useChatWakeups } from '@quorvel/core/chat/chat-side-records.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import { toast } from 'sonner'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openChats } from '../sending/chat-sending.test-support.tsx'
import { WakeupRow } from './wakeup-row.tsx'

const wakeup = { id: 'w', chat_session_id: 's', kind: 'at', status: 'active', title: 'Check the build' }

/**
 * Reads the wakeups through the query hook, so that changes to the cached list add or remove the
 * button as they do in the app.
 */
function Rows() {
  return useChatWakeups('s').map((one) => <WakeupRow key={one.id} wakeup={one} sessionId="s" now={0} />)
}

it('reports that a wakeup could not be cancelled, although its button has disappeared', async () => {
  const failed = vi.spyOn(toast, 'error').mockReturnValue('')
  // Held open by the test, so that the page can be observed while the request is still pending.
  const answer = Promise.withResolvers<unknown>()
  const { client, wrapper } = await openChats({
    api: { cancelChatWakeup: () => answer.promise, listChatSessionWakeups: async () => [wakeup] },
  })
  client.setQueryData(chatKeys.wakeups('s'), [wakeup])
  await render(<Rows />, { wrapper })
  const cancel = page.getByRole('button', { name: 'Cancel' })
  await cancel.click()
  await expect.element(cancel).not.toBeInTheDocument()
  answer.reject(new Error('refused'))
  // The refusal brings the wakeup back as active, and with it the button.
  await expect.element(cancel).toBeVisible()
  expect(failed).toHaveBeenCalledTimes(1)
})
