import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { TitleEditor } from '../title-editor.tsx'
import type { TextSaves } from './text-saves.ts'
import { useTitleEdit } from './use-title-edit.ts'

async function show() {
  const add = vi.fn()
  const saves = { hold: () => {}, add } as unknown as TextSaves
  const Title = ({ saved }: { saved: string }) => <TitleEditor defaultValue={saved} {...useTitleEdit(saves, saved)} />
  const { rerender } = await render(<Title saved="Mine" />)
  const title = page.getByRole('textbox')
  await title.click()
  return { add, title, rename: (saved: string) => rerender(<Title saved={saved} />) }
}

it('bases an edit on the title that a colleague gave after an earlier edit was taken back', async () => {
  const { add, title, rename } = await show()
  await userEvent.keyboard('{End}x{Backspace}')
  await rename('Theirs')
  await expect.element(title).toHaveTextContent('Theirs')
  await userEvent.keyboard('{End}!')
  await userEvent.tab()
  expect(add.mock.calls).toEqual([[{ text: 'Theirs!', base: 'Theirs' }]])
})

it('shows the title of a colleague, and sends nothing, after an edit was changed back', async () => {
  const { add, title, rename } = await show()
  await userEvent.keyboard('{End}x')
  await rename('Theirs')
  await userEvent.keyboard('{Backspace}')
  await expect.element(title).toHaveTextContent('Mine')
  await userEvent.tab()
  await expect.element(title).toHaveTextContent('Theirs')
  expect(add).not.toHaveBeenCalled()
})
