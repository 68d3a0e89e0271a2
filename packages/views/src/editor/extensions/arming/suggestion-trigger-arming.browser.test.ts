/*
 * Checks which typed, inserted, pasted or synced text leaves a trigger armed, and at which
 * position. The tests mount a real editor, type a trigger and ask `isTriggerArmedAt` about every
 * position of the document, so a stale second position would show up too. Most cases change the
 * editor after the trigger was typed. The last one sends the changes through a second Yjs
 * document.
 */
import type { Editor } from '@tiptap/core'
import { expect, it } from 'vitest'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { createDocumentCodec } from '../../schema/create-document-codec.ts'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText, typeText } from '../../testing/type-into.ts'
import { armSuggestionTrigger, isTriggerArmedAt } from './suggestion-trigger-arming.ts'

/** Returns the positions in "One" at which a trigger is armed. */
const armedIn = ({ editor }: { editor: Editor }) =>
  Array.from({ length: editor.state.doc.content.size }, (_, position) => position).filter((position) =>
    isTriggerArmedAt(editor, position),
  )

/**
 * Dispatches directly, so `handleTextInput` doesn't run and the inserted text can't arm anything
 * by itself.
 */
const insertAt = (position: number, text: string) => (editor: Editor) =>
  editor.view.dispatch(editor.state.tr.insertText(text, position))

it.each<[string, (editor: Editor) => void, number[]]>([
  ['typed', () => {}, [4]],
  ['followed by more letters', (editor) => typeText(editor, 'ada'), [4]],
  ['left by the caret', (editor) => editor.commands.setTextSelection(2), []],
  [
    'left and found again',
    (editor) => {
      // Moving the caret without changing the text drops the armed position. Returning to 5
      // doesn't restore it, nor does the letter typed there.
      editor.commands.setTextSelection(2)
      editor.commands.setTextSelection(5)
      typeText(editor, 'a')
    },
    [],
  ],
  ['deleted', (editor) => editor.commands.deleteRange({ from: 4, to: 5 }), []],
  ['selected', (editor) => editor.commands.selectAll(), []],
  ['moved by a change before it', insertAt(2, 'xx'), [6]],
  ['pushed away by a letter right before it', insertAt(4, 'x'), []],
  ['brought back', (editor) => editor.chain().undo().redo().run(), []],
  ['followed by another one', (editor) => typeText(editor, '/'), [5]],
  [
    'followed by one that a control put there',
    (editor) => editor.view.dispatch(armSuggestionTrigger(editor.state.tr.insertText('/', 1), 1)),
    [1],
  ],
])('a trigger that is %s', (_what, change, armed) => {
  // "One" fills 1 to 4, so the "@" lands at 4 and the caret at 5.
  const mounted = mountEditor('One')
  selectText(mounted.editor, 'One')
  typeText(mounted.editor, '@')
  change(mounted.editor)
  expect(armedIn(mounted)).toEqual(armed)
})

it('is armed when it replaces the whole text', () => {
  const mounted = mountEditor('One\n\nTwo')
  // This selection starts at 0, before the first paragraph opens, but the "@" ends up at 1.
  mounted.editor.commands.selectAll()
  typeText(mounted.editor, '@')
  expect(armedIn(mounted)).toEqual([1])
})

it('takes the last of two that an input method commits at once', () => {
  const { editor } = mountEditor('')
  // Announces the text as the browser would, without inserting it. The "/" has index 1 in it, so 1
  // + 1 = 2 is noted for the next transaction.
  editor.view.someProp('handleTextInput', (handle) => handle(editor.view, 1, 1, '@/', () => editor.state.tr))
  insertAt(1, '@/')(editor)
  expect(armedIn({ editor })).toEqual([2])
})

it('is not armed by what was pasted or loaded', () => {
  const { editor } = mountEditor('@')
  editor.view.pasteText('/')
  expect(armedIn({ editor })).toEqual([])
})

it('stays armed while co-editors change what stands around it', () => {
  const codec = createDocumentCodec()
  const [here, there] = [codec.createYDoc('One\n\nTwo \n\nThree'), new Doc()]
  applyUpdate(there, encodeStateAsUpdate(here))
  const provider = { awareness: null }
  const mounted = mountEditor('', { collaboration: { document: here, provider, user: {} } })
  selectText(mounted.editor, 'Two')
  typeText(mounted.editor, '@')
  const [before] = armedIn(mounted)
  // The other document needs the "@" first, so that its edits build on it.
  applyUpdate(there, encodeStateAsUpdate(here))
  const written = ['One more\n\nTwo@\n\nThree', 'One more\n\nTwo@\n\nThree more', 'One more\n\nAll two@\n\nThree more']
  const armed = written.map((text) => {
    codec.applyJSON(there, codec.parse(text), 'far')
    applyUpdate(here, encodeStateAsUpdate(there))
    return [mounted.markdown(), ...armedIn(mounted)]
  })
  // Offsets count from the first position, 9. " more" adds 5. "All two" is 4 longer than "Two",
  // which makes 9.
  expect(armed).toEqual(written.map((text, index) => [text, before! + [5, 5, 9][index]!]))
})
