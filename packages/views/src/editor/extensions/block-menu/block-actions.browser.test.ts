/*
 * Runs the block actions on a mounted editor and compares the Markdown before and after. `blockOf`
 * finds the target in the way a caret inside the block would, and the action then receives that
 * target. Further tests look at what Markdown can't show: the caret, the undo history, line break
 * nodes and the armed trigger.
 */
import type { Editor } from '@tiptap/core'
import { expect, it } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText } from '../../testing/type-into.ts'
import { isTriggerArmedAt } from '../arming/suggestion-trigger-arming.ts'
import { deleteBlock, duplicateBlock, openInsertMenuBelow, turnBlockInto } from './block-actions.ts'
import type { TextBlockKind } from './block-kinds.ts'
import { canTurnInto, currentTextBlockKind, resolveBlockTarget, type BlockTarget } from './block-target.ts'

/**
 * Also leaves the selection in that text, so a test that needs the caret elsewhere must move it
 * afterwards.
 */
const blockOf = (editor: Editor, text: string) => {
  selectText(editor, text)
  return resolveBlockTarget(editor.state.doc, editor.state.selection.from)!
}

const turn = (kind: TextBlockKind) => (editor: Editor, target: BlockTarget) => turnBlockInto(editor, target, kind)

// Each row has a name, an action, and the Markdown before and after it. The action is applied to
// the block that contains "b".
it.each<[string, (editor: Editor, target: BlockTarget) => void, string, string]>([
  ['turns an item into a heading', turn('heading2'), '- a\n- b\n- c', '- a\n\n## b\n\n- c'],
  ['turns an inner item into text', turn('paragraph'), '- a\n   - b\n- c', '- a\n\nb\n\n- c'],
  ['turns a paragraph into an item', turn('taskList'), 'a\n\nb\n\nc', 'a\n\n- [ ] b\n\nc'],
  ['turns a heading into code', turn('codeBlock'), '# b', '```\nb\n```'],
  ['turns a quote into a list', turn('orderedList'), '> b\n>\n> c', '1. b\n2. c'],
  ['spells out a mention in code', turn('codeBlock'), 'b [@Ada](mention://member/u1)\\\nc', '```\nb @Ada\nc\n```'],
  ['leaves a table', turn('paragraph'), '| b |\n| --- |', '| b |\n| --- |'],
  ['copies an item', duplicateBlock, '- a\n- b\n- c', '- a\n- b\n- b\n- c'],
  ['deletes an item', deleteBlock, '- a\n- b', '- a'],
  ['deletes the only item with its list', deleteBlock, 'a\n\n- b\n\nc', 'a\n\nc'],
  ['deletes the only inner item with its list alone', deleteBlock, '- a\n   - b', '- a'],
  ['deletes the only text', deleteBlock, '> 1. b', ''],
  ['starts a line under a paragraph', openInsertMenuBelow, 'b\n\nc', 'b\n\n/\n\nc'],
  ['starts an item under an item', openInsertMenuBelow, '- [x] b\n- [ ] c', '- [x] b\n- [ ] /\n- [ ] c'],
])('%s', (_what, act, before, after) => {
  const { editor, markdown } = mountEditor(before)
  act(editor, blockOf(editor, 'b'))
  expect(markdown().trim()).toBe(after)
})

it.each([duplicateBlock, deleteBlock])('leaves the caret at the block after %o, and after undoing it', (act) => {
  const { editor } = mountEditor('a\n\nb\n\nc')
  const target = blockOf(editor, 'c')
  // Puts the caret far from the target. Without the action's own selection step, undo would return
  // to "a".
  selectText(editor, 'a')
  act(editor, target)
  // The last block is the copy of "c" after duplicating, and "b" after deleting.
  expect(editor.state.selection.$from.index(0)).toBe(editor.state.doc.childCount - 1)
  editor.commands.undo()
  expect(editor.state.selection.$from.parent.textContent).toBe('c')
})

it('makes line breaks of the lines of code that becomes text', () => {
  const { editor } = mountEditor('```\nb\nc\n```')
  turnBlockInto(editor, blockOf(editor, 'b'), 'paragraph')
  // Compares the node tree, where a newline character left in the text would differ from a line
  // break node.
  expect(editor.state.doc.child(0).toString()).toBe('paragraph("b", hardBreak, "c")')
})

it('uses an empty line as it is, with the menu open', () => {
  const { editor, markdown } = mountEditor('')
  // Position 0 lies before the empty paragraph, which is therefore the target. The "/" goes inside
  // it, at 1.
  openInsertMenuBelow(editor, resolveBlockTarget(editor.state.doc, 0)!)
  expect([markdown(), isTriggerArmedAt(editor, 1)]).toEqual(['/', true])
})

it('knows what a block is and can become', () => {
  const { editor } = mountEditor('# a\n\n#### b\n\n- [ ] c\n\n---\n\nd')
  const { doc } = editor.state
  const blocks = ['a', 'b', 'c', 'd'].map((text) => blockOf(editor, text).node)
  // There is no kind for a level 4 heading. A task item reports the kind of its list.
  expect(blocks.map(currentTextBlockKind)).toEqual(['heading1', undefined, 'taskList', 'paragraph'])
  // A divider has size 1, so one step back from the paragraph "d" is the position right before the
  // divider.
  const rule = resolveBlockTarget(doc, blockOf(editor, 'd').pos - 1)!
  expect([rule.node.type.name, canTurnInto(rule.node)]).toEqual(['horizontalRule', false])
  // The end of the document is a valid position, but no block follows it.
  expect([-1, doc.content.size, 999].map((position) => resolveBlockTarget(doc, position))).toEqual([
    undefined,
    undefined,
    undefined,
  ])
})
