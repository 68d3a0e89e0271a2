import { expect, it, vi } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText, typeText } from '../../testing/type-into.ts'

const write = (markdown: string) => {
  const resolve = vi.fn((identifier: string) =>
    Promise.resolve(identifier.endsWith('-404') ? null : { id: `id-of-${identifier}`, identifier }),
  )
  const mounted = mountEditor(markdown, { resolveIssueIdentifierRef: { current: resolve } })
  mounted.editor.commands.focus('end', { scrollIntoView: false })
  return { ...mounted, resolve }
}
const link = (identifier: string) => `[${identifier}](mention://issue/id-of-${identifier})`
const turn = () => new Promise((resolve) => setTimeout(resolve))
/** Waits for two event loop turns: responses arrive in the first, and mentions are inserted in the second. */
const settle = async () => {
  await turn()
  await turn()
}

it.each([
  ['See ENG-42, and', `See ${link('ENG-42')}, and`],
  ['ENG-42', 'ENG-42'],
  ['eng-42 ENG-42a x-ENG-42 ENG_42 ', 'eng-42 ENG-42a x-ENG-42 ENG_42'],
  ['ENG-404 ENG-404 ', 'ENG-404 ENG-404'],
  ['`ENG-42` ', '`ENG-42`'],
  [
    'http://team.example/issues/ENG-42?comment=5, ENG-43 ',
    `http://team.example/issues/ENG-42?comment=5, ${link('ENG-43')}`,
  ],
  ['A-1 B-2 ', `${link('A-1')} ${link('B-2')}`],
])('typing "%s" writes %s', async (typed, written) => {
  const { editor, markdown, resolve } = write('')
  typeText(editor, typed)
  await settle()
  expect(markdown().trim()).toBe(written)
  const asked = resolve.mock.calls.map(([identifier]) => identifier)
  expect(asked).toEqual([...new Set(asked)])
})

it('links what was pasted, all in one step, and leaves what was there', async () => {
  const { editor, markdown } = write('A-1 was here.')
  editor.view.pasteText(' A-1 and B-2, then C-3')
  let changes = 0
  editor.on('update', () => (changes += 1))
  await settle()
  expect(markdown()).toBe(`A-1 was here. ${link('A-1')} and ${link('B-2')}, then C-3`)
  expect(changes).toBe(1)
})

it('follows an identifier while its issue is asked for, and leaves one that changed meanwhile', async () => {
  const { editor, markdown } = write('')
  typeText(editor, 'A-1 B-2 C-3 ')
  editor.commands.insertContentAt(1, 'Now: ')
  selectText(editor, 'B-2')
  typeText(editor, '7')
  await settle()
  expect(markdown()).toBe(`Now: ${link('A-1')} B-27 ${link('C-3')}`)
})

it('can be undone like everything before it', async () => {
  const { editor, markdown } = write('')
  // Advances the clock, so that each edit becomes a separate undo step.
  let now = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => (now += 1000))
  typeText(editor, 'A-1 ')
  await settle()
  vi.restoreAllMocks()
  const undo = async () => {
    editor.commands.undo()
    await settle()
    return markdown().trim()
  }
  expect([markdown().trim(), await undo(), await undo(), await undo()]).toEqual([link('A-1'), 'A-1', 'A-1', 'A-'])
})
