import { expect, it, onTestFinished } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { Button } from '../components/button.tsx'
import { Checkbox } from '../components/checkbox.tsx'
import { Switch } from '../components/switch.tsx'

it('an editor keeps the caret after a press on an image that opens a viewer, and on a button inside its text', async () => {
  await render(
    <>
      <div contentEditable suppressContentEditableWarning role="textbox">
        <p>a</p>
        <div contentEditable={false}>
          <Button>Expand table</Button>
        </div>
      </div>
      <article tabIndex={-1}>
        <span data-clickable="">Image</span>
      </article>
    </>,
  )
  const text = page.getByText('a', { exact: true })
  await text.click()
  await userEvent.keyboard('{End}')
  await page.getByText('Image').click()
  await userEvent.keyboard('b')
  await page.getByRole('button').click()
  await userEvent.keyboard('c')
  await expect.element(page.getByRole('paragraph')).toHaveTextContent('abc')
})

it('a middle press pastes nothing unless it is on a text or its frame', async () => {
  await render(
    <>
      <div style={{ cursor: 'text' }}>
        <p>Frame</p>
        <textarea aria-label="Comment" />
        <Button>Tab</Button>
      </div>
      <div contentEditable suppressContentEditableWarning>
        <a href="#link">Link</a>
      </div>
    </>,
  )
  const prevented: boolean[] = []
  const listen = (event: MouseEvent) => prevented.push(event.defaultPrevented)
  window.addEventListener('mouseup', listen)
  onTestFinished(() => window.removeEventListener('mouseup', listen))
  for (const place of [
    page.getByRole('textbox'),
    page.getByText('Frame'),
    page.getByRole('button'),
    page.getByText('Link'),
  ])
    await place.click({ button: 'middle' })
  expect(prevented).toEqual([false, false, true, true])
})

it('a text goes on after a press on a button, switch or checkbox, and a field with one line is left', async () => {
  await render(
    <>
      <textarea aria-label="Comment" />
      <label>
        Name
        <input />
      </label>
      <Button>Copy link</Button>
      <label htmlFor="notify">
        <Switch id="notify" style={{ display: 'block', width: 20, height: 20 }} />
        Notify
      </label>
      <Checkbox aria-label="Done" style={{ display: 'block', width: 20, height: 20 }} />
    </>,
  )
  const comment = page.getByRole('textbox', { name: 'Comment' })
  await comment.click()
  await userEvent.keyboard('a')
  await page.getByRole('button').click()
  await userEvent.keyboard(' b')
  await page.getByRole('switch').click()
  await userEvent.keyboard(' c')
  await expect.element(page.getByRole('switch')).toBeChecked()
  await page.getByText('Notify').click()
  await expect.element(page.getByRole('switch')).not.toBeChecked()
  await page.getByRole('checkbox').click()
  await userEvent.keyboard(' d')
  await expect.element(comment).toHaveValue('a b c d')
  await expect.element(page.getByRole('checkbox')).toBeChecked()

  await comment.dblClick() // selects a word
  await page.getByText('Name').click()
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveFocus()
  await page.getByRole('button').click()
  await expect.element(page.getByRole('button')).toHaveFocus()
})
