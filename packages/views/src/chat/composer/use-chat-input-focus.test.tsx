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

const withTexts = (chat?: ReactNode) => (
  <>
    <textarea aria-label="Reply" />
    <textarea aria-label="Comment" />
    {chat}
  </>
)
const text = (name: string) => page.getByRole('textbox', { name })

it.each([
  { when: 'its first opening', use: async () => {} },
  {
    when: 'the use of another text',
    use: async () => {
      for (const name of ['Reply', 'Message', 'Comment', 'Message']) await text(name).click()
    },
  },
  {
    when: 'the use of another application',
    async use() {
      // The browser sends these events to the active element when the window loses and gets the focus.
      for (const type of ['focusout', 'focusin'])
        document.activeElement?.dispatchEvent(new FocusEvent(type, { bubbles: true }))
    },
  },
])('gives the focus back to the text that had it when the chat closes, after $when', async ({ use }) => {
  const { rerender } = await render(withTexts())
  await text('Comment').click()
  await rerender(withTexts(<Chat />))
  await expect.element(text('Message')).toHaveFocus()
  await use()
  document.execCommand('insertText', false, '.')
  await expect.element(text('Comment')).toHaveFocus()
})
