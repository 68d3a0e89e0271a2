import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { TitleEditor } from '../title-editor.tsx'
import type { TextSaves } from './text-saves.ts'
import { useTitleEdit } from './use-title-edit.ts'

it('bases an edit on the title that a colleague gave after an earlier edit was taken back', async () => {
  const add = vi.fn()
  const saves = { hold: () => {}, add } as unknown as TextSaves
  const Title = ({ saved }: { saved: string }) => <TitleEditor defaultValue={saved} {...useTitleEdit(saves, saved)} />
  const { rerender } = await render(<Title saved="Mine" />)
  const title = page.getByRole('textbox')
  await title.click()
  await userEvent.keyboard('{End}x{Backspace}')
  await rerender(<Title saved="Theirs" />)
  await expect.element(title).toHaveTextContent('Theirs')
  await userEvent.keyboard('{End}!')
  await userEvent.tab()
  expect(add.mock.calls).toEqual([[{ text: 'Theirs!', base: 'Theirs' }]])
})
