import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { InWindow } from '../../../actors/actors.test-support.tsx'
import { show } from '../../../issues/pickers/pickers.test-support.tsx'
import { ConversationStartersEditor } from './conversation-starters-editor.tsx'

it.each(['Title of starter 1', 'Prompt of starter 1'])(
  'keeps the focus in "%s" of somebody who loses the right to change it while typing',
  async (name) => {
    const value = [{ label: 'Plan', prompt: 'Plan the week' }]
    const editor = (disabled: boolean) => (
      <ConversationStartersEditor value={value} onChange={() => {}} disabled={disabled} />
    )
    const { client, rerender } = await show(editor(false))
    await page.getByRole('button', { name: /Edit/ }).click()
    const field = page.getByRole('textbox', { name })
    await field.click()
    await rerender(<InWindow client={client}>{editor(true)}</InWindow>)
    await expect.element(field).toHaveAttribute('readonly')
    await userEvent.keyboard('x')
    await expect.element(field).toHaveFocus()
  },
)
