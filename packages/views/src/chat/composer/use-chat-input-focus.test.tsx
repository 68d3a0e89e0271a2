import { useEffect, useRef, useState, type ReactNode } from 'react'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useChatInputFocus } from './use-chat-input-focus.ts'

/** Focuses itself when the chat opens for the first time, and closes the chat when something is typed. */
function Composer({ onChange }: { onChange: () => void }) {
  const field = useRef<HTMLTextAreaElement>(null)
  useEffect(() => field.current?.focus(), [])
  return <textarea ref={field} aria-label="Message" onChange={onChange} />
}

function Chat() {
  const [isOpen, setOpen] = useState(true)
  const chat = useRef<HTMLDivElement>(null)
  useChatInputFocus(isOpen, chat)
  return (
    <div ref={chat} inert={!isOpen}>
      <Composer onChange={() => setOpen(false)} />
    </div>
  )
}

const withComment = (chat?: ReactNode) => (
  <>
    <textarea aria-label="Comment" />
    {chat}
  </>
)
const text = (name: string) => page.getByRole('textbox', { name })

it('gives the focus back to the text that had it before the chat', async () => {
  const { rerender } = await render(withComment())
  await text('Comment').click()
  await rerender(withComment(<Chat />))
  await expect.element(text('Message')).toHaveFocus()
  document.execCommand('insertText', false, '.')
  await expect.element(text('Comment')).toHaveFocus()
})
