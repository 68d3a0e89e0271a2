import { InputRule } from '@tiptap/core'
import { Fragment, Slice } from '@tiptap/pm/model'
import { ReplaceAroundStep } from '@tiptap/pm/transform'

/** Converts a list item to a task when its whole text is "[ ]" or "[x]". The other items stay in their list. */
export const createTaskTypingRule = () =>
  new InputRule({
    find: /^\[([ xX]?)\]\s$/,
    handler: ({ state, range, match }) => {
      const { tr, schema } = state
      const $typed = state.doc.resolve(range.from)
      if ($typed.depth < 2 || $typed.node(-1).type.name !== 'listItem') return null
      tr.delete(range.from, range.to)
      const $from = tr.doc.resolve(range.from)
      const [list, index] = [$from.node(-2), $from.index(-2)]
      const [isFirst, isLast] = [index === 0, index === list.childCount - 1]
      const task = schema.nodes['taskItem']!.create({ checked: /x/i.test(match[1]!) })
      // The numbering continues after the task.
      const attributes = 'start' in list.attrs ? { ...list.attrs, start: list.attrs['start'] + index + 1 } : list.attrs
      const around = Fragment.from([
        ...(isFirst ? [] : [list.copy()]),
        schema.nodes['taskList']!.create(null, task),
        ...(isLast ? [] : [list.type.create(attributes)]),
      ])
      const [openStart, openEnd] = [isFirst ? 0 : 1, isLast ? 0 : 1]
      // Changes only what is around the item's content, so that the caret keeps its place, also when this is undone.
      tr.step(
        new ReplaceAroundStep(
          isFirst ? $from.before(-2) : $from.before(-1),
          isLast ? $from.after(-2) : $from.after(-1),
          $from.start(-1),
          $from.end(-1),
          new Slice(around, openStart, openEnd),
          openStart + 2,
        ),
      )
      return undefined
    },
  })
