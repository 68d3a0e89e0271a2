import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { Button } from '../components/button.tsx'
import { Checkbox } from '../components/checkbox.tsx'
import { Switch } from '../components/switch.tsx'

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
