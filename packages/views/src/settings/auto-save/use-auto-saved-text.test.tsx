import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { useAutoSavedText } from './use-auto-saved-text.ts'

const onSave = vi.fn<(text: string) => void>()

/** A required name. Another device can change it. */
function Name() {
  const [name, setName] = useState('Larkfield')
  const save = async (text: string) => {
    onSave(text)
    setName(text)
  }
  const { field } = useAutoSavedText({ savedValue: name, resetKey: 'w', onSave: save, isRequired: true })
  return (
    <>
      <input aria-label="Name" {...field} />
      <button onClick={() => setName('Elsewhere')}>Change elsewhere</button>
    </>
  )
}

it('saves a name without the blanks around it, and follows changes made elsewhere after an edit was taken back', async () => {
  await render(
    <InWindow>
      <Name />
    </InWindow>,
  )
  const field = page.getByRole('textbox')
  await field.fill('Larkfield Studio ')
  await expect.poll(() => onSave.mock.calls).toEqual([['Larkfield Studio']])
  await userEvent.type(field, 's')
  await userEvent.keyboard('{Backspace}')
  await page.getByRole('button').click()
  await expect.element(field).toHaveValue('Elsewhere')
  expect(onSave).toHaveBeenCalledOnce()
})
