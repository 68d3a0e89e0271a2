import './keys-and-presses.ts'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { rememberInterruptedDraft, useInterruptedDraft } from './interrupted-draft.ts'

const Comment = ({ text }: { text: string }) => (
  <div {...useInterruptedDraft('issue')}>
    <input aria-label="Title" defaultValue="Plan" />
    <textarea aria-label="Comment" defaultValue={text} />
  </div>
)

const Page = ({ text }: { text?: string }) => (
  <main>
    <a href="#other">Other page</a>
    {text !== undefined && <Comment text={text} />}
  </main>
)

const press = () => userEvent.click(document.querySelector('a')!)

it.each([
  { when: 'a press has led back', comeBack: press, goesOn: true },
  {
    when: 'Alt and an arrow have led back',
    comeBack: () => userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}'),
    goesOn: true,
  },
  { when: 'a shortcut has led back', comeBack: () => userEvent.keyboard('k'), goesOn: false },
  { when: 'the text was sent meanwhile', comeBack: press, text: '', goesOn: false },
  {
    when: 'the person had left the text before',
    leave: () => userEvent.click(document.body),
    comeBack: press,
    goesOn: false,
  },
])('focuses a draft again if $when: $goesOn', async ({ leave, comeBack, text = 'Ana and Bo', goesOn }) => {
  const page = await render(<Page text="Ana and Bo" />)
  const field = page.getByRole('textbox', { name: 'Comment' })
  await field.click()
  await userEvent.keyboard('{Home}')
  await leave?.()
  await press()
  rememberInterruptedDraft()
  await page.rerender(<Page />)
  await comeBack()
  rememberInterruptedDraft()
  await page.rerender(<Page text={text} />)
  await userEvent.keyboard('-')
  await expect.element(field).toHaveValue(goesOn ? '-Ana and Bo' : text)
})
