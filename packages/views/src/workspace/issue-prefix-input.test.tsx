/*
 * Types into the middle of a prefix field whose value is held in React state, and checks where the
 * characters land.
 */
import { useState } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { IssuePrefixInput } from './issue-prefix-input.tsx'

function Field() {
  const [value, setValue] = useState('LRK')
  return <IssuePrefixInput aria-label="Prefix" value={value} onValueChange={setValue} />
}

it('keeps the caret in its place while letters become capitals and other characters are dropped', async () => {
  await render(<Field />)
  await page.getByLabelText('Prefix').click()
  // The caret starts after the L: `a` gives LA|RK, the hyphen vanishes, and `b` gives LAB|RK.
  await userEvent.keyboard('{Home}{ArrowRight}a-b')
  await expect.element(page.getByLabelText('Prefix')).toHaveValue('LABRK')
})
