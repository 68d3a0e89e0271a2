import './keys-and-presses.ts'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'

it('gives the focus back to the text before when a field that has taken it is removed', async () => {
  const [message, reason] = [document.createElement('textarea'), document.createElement('input')]
  document.body.replaceChildren(message)
  await userEvent.click(message)
  await userEvent.keyboard('!')
  message.after(reason)
  reason.focus()
  await userEvent.keyboard('No')
  reason.remove()
  await expect.poll(() => document.activeElement).toBe(message)
})
