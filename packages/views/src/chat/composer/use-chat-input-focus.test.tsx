import { useRef, useState } from 'react'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useChatInputFocus } from './use-chat-input-focus.ts'

function Page() {
  const [isOpen, setOpen] = useState(true)
  const chat = useRef<HTMLDivElement>(null)
  useChatInputFocus(isOpen, chat)
  return (
    <>
      <textarea aria-label="Reply" />
      <textarea aria-label="Comment" />
      <div ref={chat} inert={!isOpen}>
        <textarea aria-label="Message" onChange={() => setOpen(false)} />
      </div>
    </>
  )
}

it('gives the focus back to the text that had it when the chat closes', async () => {
  await render(<Page />)
  const text = (name: string) => page.getByRole('textbox', { name })
  for (const name of ['Reply', 'Message', 'Comment', 'Message']) await text(name).click()
  document.execCommand('insertText', false, '.')
  await expect.element(text('Comment')).toHaveFocus()
})
