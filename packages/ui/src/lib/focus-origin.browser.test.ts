import './keys-and-presses.ts'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { returnToText } from './focus-origin.ts'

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

it('puts the caret where it was in an editor that was hidden, although the selection had left it before', async () => {
  const editor = document.createElement('div')
  editor.contentEditable = 'true'
  editor.textContent = 'Hello'
  document.body.replaceChildren(editor)
  await userEvent.click(editor)
  await userEvent.keyboard('{End}')
  editor.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  getSelection()?.collapse(document.body, 0)
  editor.blur()
  editor.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  returnToText({ element: editor })
  await userEvent.keyboard('!')
  expect(editor.textContent).toBe('Hello!')
})
