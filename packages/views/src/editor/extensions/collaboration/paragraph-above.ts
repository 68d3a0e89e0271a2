import { Extension } from '@tiptap/core'

/**
 * Enter at the start of a top-level block inserts an empty paragraph above it. Splitting the block has the same result, but replaces it by
 * a copy in the shared document, which would lose what others are typing there.
 */
export const ParagraphAbove = Extension.create({
  name: 'paragraphAbove',
  addKeyboardShortcuts: () => ({
    Enter({ editor: { state, view } }) {
      const { $from, empty } = state.selection
      const { type, childCount } = $from.parent
      const isText = type.name === 'paragraph' || type.name === 'heading'
      if (!empty || !isText || childCount === 0 || $from.depth !== 1 || $from.parentOffset > 0) return false
      const paragraph = state.schema.nodes['paragraph']!.create()
      view.dispatch(state.tr.insert($from.before(), paragraph).scrollIntoView())
      return true
    },
  }),
})
