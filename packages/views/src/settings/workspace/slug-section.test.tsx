/*
 * Types capitals at the start of the address field and reads the result in the confirmation
 * dialog. If the caret jumped to the end after the first key, "fen" would become "afenb" instead
 * of the expected "abfen".
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../settings.test-support.tsx'
import WorkspaceTab from './workspace-tab.tsx'

it('takes capitals typed before the end of an address where they are typed, as small letters', async () => {
  await render(openFen().inWindow(<WorkspaceTab />))
  await page.getByRole('textbox', { name: 'Workspace address' }).click()
  await userEvent.keyboard('{Home}')
  // One key at a time: React has to render between them.
  for (const key of 'AB') await userEvent.keyboard(key)
  await page.getByRole('button', { name: 'Change address' }).click()
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('abfen')
})
