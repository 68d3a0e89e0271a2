/*
 * Checks that typing reaches the message field wherever the last click in the chat window landed.
 * The handlers only call the store, and the component focuses its field when `newChatRequest`
 * changes, so the test covers the whole path from click or key to text.
 */
import { createChatStore, registerChatStore, useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useRef } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { writeInComposer } from './write-in-composer.ts'

function Window() {
  const field = useRef<HTMLTextAreaElement>(null)
  const request = useChatStore((state) => state.newChatRequest)
  useEffect(() => {
    if (request > 0) field.current?.focus()
  }, [request])
  return (
    <section data-qv="chat-window" tabIndex={-1} {...writeInComposer}>
      <p>An answer</p>
      <button type="button">Copy</button>
      <textarea ref={field} aria-label="Message" />
    </section>
  )
}

it('takes what is typed after a press on a message or button, and keeps a selected text until then', async () => {
  registerChatStore(createChatStore({ storage: defaultStorage }))
  const shortcut = vi.fn()
  // Listens in the capture phase, so it sees a key before `onKeyDown` has moved the focus to the
  // field.
  const onKeyDown = (event: KeyboardEvent) => isPageShortcutEvent(event) && shortcut(event.key)
  window.addEventListener('keydown', onKeyDown, true)
  await render(<Window />)
  const field = page.getByRole('textbox')

  await page.getByText('An answer').click()
  await expect.element(field).toHaveFocus()
  await userEvent.keyboard(' e')
  await page.getByText('Copy').click()
  await userEvent.keyboard('x')
  // The double click selects a word, and the selection must survive until the next key.
  await page.getByText('An answer').dblClick({ position: { x: 30, y: 8 } })
  expect(getSelection()?.toString()).toMatch(/answer/)
  await userEvent.keyboard('p')
  // The space and "e" follow the click on the message, "x" the one on the button, and "p" the
  // selection.
  await expect.element(field).toHaveValue(' exp')
  expect(shortcut).not.toHaveBeenCalled()
  window.removeEventListener('keydown', onKeyDown, true)
})
