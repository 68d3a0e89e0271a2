/*
 * Runs the same tests against several fields that are edited in place, to check what they save
 * when the saved value changes during an edit. Each case says how to render its field, whether it
 * must be opened first and which keys save it. `openField` brings a case to the same start, with
 * the saved value 4 and the cursor at its end. The tests then type, change the saved value by
 * rerendering, save, and look at the calls of `onSave`.
 */
import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { RuntimePatch } from '@quorvel/core/api/endpoints/runtimes.ts'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { RenameDialog } from '../../modals/rename-dialog.tsx'
import { DynamicBlockTitleInput } from '../../rich-content/blocks/dynamic-block-title-input.tsx'
import { ConcurrencyField } from '../../runtimes/components/concurrency-field.tsx'
import { RenameMachineDialog } from '../../runtimes/machine/rename-machine-dialog.tsx'
import { RoleEditor } from '../../squads/page/role-editor.tsx'
import { SquadDescriptionEditor } from '../../squads/page/squad-description-editor.tsx'

/**
 * `onSave` takes `unknown` because the fields needn't report the same type. The tests therefore
 * compare the values as strings.
 */
interface Case {
  what: string
  /** The field for a saved value. */
  field: (saved: string, onSave: (value: unknown) => Promise<boolean>) => ReactNode
  /** Whether a click on the value opens the field. */
  isOpened?: boolean
  /** The keys that save the text. Default: Enter. */
  saveKeys?: string
}

const cases: Case[] = [
  {
    what: 'the role in a squad',
    field: (saved, onSave) => <RoleEditor value={saved} onSave={onSave} />,
    isOpened: true,
  },
  {
    what: 'the description of a squad',
    field: (saved, onSave) => <SquadDescriptionEditor squadId="s" value={saved} onSave={onSave} />,
    isOpened: true,
    saveKeys: '{Control>}{Enter}{/Control}',
  },
  {
    what: 'the title of a block',
    field: (saved, onSave) => <DynamicBlockTitleInput title={saved} kindLabel="HTML" onChange={onSave} />,
    isOpened: true,
  },
  {
    what: 'a limit of runs',
    // This field takes a number, so the shared text `4` is converted.
    field: (saved, onSave) => <ConcurrencyField label="Runs" hint="" value={Number(saved)} onSave={onSave} />,
  },
  {
    what: 'a name in a dialog',
    field: (saved, onSave) => (
      <RenameDialog
        open
        onClose={() => {}}
        onOpenChangeComplete={() => {}}
        seed={saved}
        title="Rename"
        label="Name"
        submit="Rename"
        saving="Rename"
        placeholder=""
        required=""
        disabled={false}
        onRename={onSave}
      />
    ),
  },
  {
    what: 'the name of a machine',
    field(saved, onSave) {
      // This dialog has no prop for saving and goes through the API. The fake passes the new name
      // on to `onSave`, so the tests can check it like the others.
      useFakeApi({ updateRuntime: (_id: string, { custom_name }: RuntimePatch) => onSave(custom_name) })
      return <RenameMachineDialog open onOpenChange={() => {}} wsId="acme" runtimeId="r" currentName={saved} />
    },
  },
]

async function openField({ field, isOpened, saveKeys = '{Enter}' }: Case) {
  const onSave = vi.fn(async () => true)
  // Only `saved` differs between two calls, so a rerender updates the mounted field instead of
  // replacing it, and the edit in progress is put to the test.
  const inWindow = (saved: string) => <InWindow>{field(saved, onSave)}</InWindow>
  const { rerender } = await render(inWindow('4'))
  if (isOpened) await page.getByRole('button').click()
  // Covers both kinds of field, since a number input has the role `spinbutton` and not `textbox`.
  const input = page.getByRole('textbox').or(page.getByRole('spinbutton'))
  await input.click()
  // A click can put the cursor anywhere. From the end, typing `2` reliably turns `4` into `42`.
  await userEvent.keyboard('{End}')
  return {
    onSave,
    input,
    changeElsewhere: (saved: string) => rerender(inWindow(saved)),
    save: () => userEvent.keyboard(saveKeys),
  }
}

it.each(cases)(
  'never sends the old value of $what that was changed back before a colleague changed it',
  async (given) => {
    const { onSave, changeElsewhere, save } = await openField(given)
    // The text goes from `4` to `42` and back to `4`, so the user has touched the field but
    // changed nothing.
    await userEvent.keyboard('2{Backspace}')
    await changeElsewhere('8')
    await save()
    // Sending `4` would undo the colleague's `8`. Saving nothing or saving `8` are both accepted.
    expect(onSave.mock.calls.flat().map(String)).not.toContain('4')
  },
)

it.each(cases)('keeps what was typed for $what while a colleague changed it', async (given) => {
  const { onSave, input, changeElsewhere, save } = await openField(given)
  await userEvent.keyboard('2')
  await changeElsewhere('8')
  await expect.element(input).toHaveDisplayValue('42')
  await save()
  // Exactly one save with the typed text: the `8` from elsewhere neither replaces the edit nor
  // mixes with it.
  expect(onSave.mock.calls.map(([value]: unknown[]) => String(value))).toEqual(['42'])
})

// Fields that are shown from the start are left out, because the test expects the input to
// disappear on Escape.
it.each(cases.filter(({ isOpened }) => isOpened))(
  'saves nothing when Escape closes the field for $what',
  async (given) => {
    const { onSave, input } = await openField(given)
    await userEvent.keyboard('2{Escape}')
    await expect.element(input).not.toBeInTheDocument()
    expect(onSave).not.toHaveBeenCalled()
  },
)
