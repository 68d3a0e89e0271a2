/*
 * Tests the hook in a real browser through `Name`, a small component that plays both the form and
 * the server. Its state is the saved name: a successful save writes to it, and a button changes it
 * as another device would. `onSave` records the texts and can be made to throw, which stands for a
 * refused save. Some tests also read or fill the store of unsaved texts, where the edits of this
 * field are found under `setting:w`.
 */
import { useUnsavedTextStore } from '@quorvel/core/drafts/unsaved-text-store.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { useAutoSavedText } from './use-auto-saved-text.ts'

const onSave = vi.fn<(text: string) => void>()
beforeEach(() => {
  // Also removes implementations, so a test that lets each save fail doesn't affect the next one.
  onSave.mockReset()
  setCurrentWorkspace('acme', 'acme')
})

/** A field for a required name. The test can change the saved name, as if another device had done it. */
function Name() {
  const [name, setName] = useState('Larkfield')
  // Being async, it turns an error thrown by `onSave` into a rejection, as the hook requires.
  // `setName` is then skipped, and the saved name stays as it was.
  const save = async (text: string) => {
    onSave(text)
    setName(text)
  }
  const { field, outdated } = useAutoSavedText({ savedValue: name, resetKey: 'w', onSave: save, isRequired: true })
  return (
    <>
      <input aria-label="Name" {...field} />
      <button onClick={() => setName('Elsewhere')}>Change elsewhere</button>
      {outdated && <button onClick={outdated.discard}>Discard {outdated.text}</button>}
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
  // Polls, because the save waits until the typing has paused. The blank typed at the end is
  // missing from the sent text, since a required text is trimmed.
  await expect.poll(() => onSave.mock.calls).toEqual([['Larkfield Studio']])
  await userEvent.type(field, 's')
  await userEvent.keyboard('{Backspace}')
  await page.getByRole('button').click()
  await expect.element(field).toHaveValue('Elsewhere')
  // The field saves while somebody types. If this test runs slowly, it also saves the name with the "s" at its end, so only
  // the last save is checked.
  expect(onSave.mock.lastCall).toEqual(['Larkfield Studio'])
})

it('follows changes made elsewhere once an edit was taken back, also while the field has the focus', async () => {
  await render(
    <InWindow>
      <Name />
    </InWindow>,
  )
  const field = page.getByRole('textbox')
  await field.click()
  await userEvent.keyboard('{End}')
  // Both changes in one task, so that the field can't save in between.
  document.execCommand('insertText', false, 'x')
  document.execCommand('delete')
  // Unlike a click of the mouse, this leaves the focus in the field.
  ;(page.getByRole('button').element() as HTMLButtonElement).click()
  await expect.element(field).toHaveValue('Elsewhere')
  // Leaving the field triggers its blur handler, which would save an edit. The text equals the
  // saved one by now, so nothing may be sent.
  await userEvent.tab()
  expect(onSave).not.toHaveBeenCalled()
})

it('saves a text that was refused when its field is shown again', async () => {
  onSave.mockImplementationOnce(() => {
    throw new Error('No connection')
  })
  const showing = (isShown: boolean) => <InWindow>{isShown && <Name />}</InWindow>
  const { rerender } = await render(showing(true))
  await page.getByRole('textbox').fill('Larkfield Studio')
  await expect.poll(() => onSave.mock.calls).toHaveLength(1)
  // Refuses the second attempt too, which happens when the field is hidden. The text must then
  // survive in the store until the third attempt.
  onSave.mockImplementationOnce(() => {
    throw new Error('No connection')
  })
  await rerender(showing(false))
  await expect.poll(() => onSave.mock.calls).toHaveLength(2)
  await rerender(showing(true))
  await expect.element(page.getByRole('textbox')).toHaveValue('Larkfield Studio')
  // Nobody types after the field is shown again, so this third save comes from the kept text
  // alone.
  await expect.poll(() => onSave.mock.calls).toHaveLength(3)
})

it('discards an outdated edit without touching a newer one that is not saved yet', async () => {
  // Refuses each save, so that the newer edit stays unsaved and is still in the store at the end.
  onSave.mockImplementation(() => {
    throw new Error('No connection')
  })
  const { keep } = useUnsavedTextStore.getState()
  // The edit was based on `Before`, but the saved name is `Larkfield`. That makes it outdated: the
  // field shows the saved name, and the edit is offered separately.
  keep('setting:w', { text: 'Lark', base: 'Before' })
  await render(
    <InWindow>
      <Name />
    </InWindow>,
  )
  const field = page.getByRole('textbox')
  await expect.element(field).toHaveValue('Larkfield')
  await field.fill('Larkfield Studio')
  await page.getByRole('button', { name: 'Discard Lark' }).click()
  // The store has one entry for this key, and by now it holds the newer edit. Discarding `Lark`
  // must not delete that entry.
  expect(useUnsavedTextStore.getState().texts['setting:w']).toMatchObject({
    text: 'Larkfield Studio',
    base: 'Larkfield',
  })
})

it('keeps an outdated edit when its field is only visited', async () => {
  useUnsavedTextStore.getState().keep('setting:w', { text: 'Lark', base: 'Before' })
  await render(
    <InWindow>
      <Name />
    </InWindow>,
  )
  await page.getByRole('textbox').click()
  // On blur, a field without changes discards its edit. The outdated text, which the user hasn't
  // dealt with yet, must not be lost with it.
  await userEvent.tab()
  expect(useUnsavedTextStore.getState().texts['setting:w']).toMatchObject({ text: 'Lark' })
})
