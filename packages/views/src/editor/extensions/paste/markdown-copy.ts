import { Extension, type AnyExtension } from '@tiptap/core'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import {
  copiedText,
  createCopySerializer,
  withoutEmptyEnds,
  withoutSurroundings,
  withPlainEnds,
  withShownLabels,
} from '../../copy/copied-content.ts'

/** Copies the selection for plain-text fields and other applications. */
export const createMarkdownCopyExtension = (): AnyExtension =>
  Extension.create({
    name: 'markdownCopy',
    addProseMirrorPlugins() {
      return [
        new Plugin({
          key: new PluginKey('markdownCopy'),
          props: {
            transformCopied: (slice, view) => withoutSurroundings(withPlainEnds(withShownLabels(slice, view))),
            clipboardSerializer: createCopySerializer(this.editor.schema),
            clipboardTextSerializer: (slice, { state }) => {
              try {
                return copiedText(state.schema, withoutEmptyEnds(slice))
              } catch {
                return slice.content.textBetween(0, slice.content.size, '\n\n')
              }
            },
          },
        }),
      ]
    },
  })
