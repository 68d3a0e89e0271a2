import { InputRule } from '@tiptap/core'
import { Fragment, type Node } from '@tiptap/pm/model'
import { TextSelection } from '@tiptap/pm/state'

/** Converts a list item to a task when its whole text is "[ ]" or "[x]". The other items stay in their list. */
export const createTaskTypingRule = () =>
  new InputRule({
    find: /^\[([ xX]?)\]\s$/,
    handler: ({ state, range, match }) => {
      const { tr, schema } = state
      const $typed = state.doc.resolve(range.from)
      if ($typed.depth < 2 || $typed.node(-1).type.name !== 'listItem') return null
      const text = tr.delete(range.from, range.to)
      const $from = text.doc.resolve(range.from)
      const [list, item, index] = [$from.node(-2), $from.node(-1), $from.index(-2)]
      const task = schema.nodes['taskItem']!.create({ checked: /x/i.test(match[1]!) }, item.content)
      const part = (items: readonly Node[], first: number) => {
        // The numbering continues after the task.
        const attributes = 'start' in list.attrs ? { ...list.attrs, start: list.attrs['start'] + first } : list.attrs
        return items.length > 0 ? [list.type.create(attributes, items)] : []
      }
      const before = part(list.children.slice(0, index), 0)
      const after = part(list.children.slice(index + 1), index + 1)
      const lists = [...before, schema.nodes['taskList']!.create(null, task), ...after]
      const start = $from.before(-2)
      const caret = start + (before[0]?.nodeSize ?? 0) + 1 + $from.pos - $from.before(-1)
      text.replaceWith(start, $from.after(-2), Fragment.from(lists))
      text.setSelection(TextSelection.create(text.doc, caret))
      return undefined
    },
  })
