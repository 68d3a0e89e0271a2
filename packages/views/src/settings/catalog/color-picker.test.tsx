/*
 * Runs the colour picker in a real browser, with a small parent that holds the colour and shows it
 * in an `output`, whose implicit role is `status`. The steps build on each other, because focus
 * and colour carry over.
 */
import '@quorvel/ui/styles.css'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ColorPickerPanel } from './color-picker.tsx'

function Picker() {
  const [color, setColor] = useState('#3b82f6')
  return (
    <>
      <output>{color}</output>
      <ColorPickerPanel value={color} onChange={setColor} />
    </>
  )
}

it('is used by keyboard alone, and keeps the hue through grey and black', async () => {
  await show(<Picker />)
  const [color, hue, code] = [
    page.getByRole('status'),
    page.getByRole('slider', { name: 'Hue' }),
    page.getByRole('textbox', { name: 'Color code' }),
  ]
  const before = hue.element().ariaValueNow
  for (const typed of ['#7f7f7f', '000', '#FFFFFF']) {
    await code.fill(typed)
    expect(hue.element().ariaValueNow).toBe(before)
  }
  await expect.element(color).toHaveTextContent('#ffffff')
  // An unfinished code doesn't reach the parent, and Enter puts the current colour back into the
  // field.
  await code.fill('#12')
  await expect.element(color).toHaveTextContent('#ffffff')
  await userEvent.keyboard('{Enter}')
  await expect.element(code).toHaveValue('#FFFFFF')

  await code.fill('#ff0000')
  hue.element().focus()
  // The hue starts at 0 and can't go lower, so the keys give 0, 3 and then 6.
  await userEvent.keyboard('{ArrowLeft}{ArrowRight}{ArrowRight}')
  expect(hue.element().ariaValueNow).toBe('6')
  page.getByRole('slider', { name: 'Saturation and brightness' }).element().focus()
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}')
  await expect.element(color).toHaveTextContent('#e61700')
})
