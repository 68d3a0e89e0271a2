import { textblockTypeInputRule } from '@tiptap/core'
import { CodeBlockSchema } from '../../schema/code-block.ts'
import { CodeBlockView } from '../node-views/code-block-view.ts'
import { codeHighlightKey, codeHighlightPlugin } from './code-highlight-plugin.ts'
import { codeLowlight } from './code-lowlight.ts'
import { indentCode } from './indent-code.ts'
import { deleteTowardPreviewedBlock, openBlockSource, selectPreviewedBlock } from './previewed-block.ts'

export const CodeBlockExtension = CodeBlockSchema.extend({
  addNodeView: () => CodeBlockView,

  // Tiptap's rule doesn't accept languages with digits or symbols in their name, such as "c++".
  addInputRules() {
    const find = /^(?:```|~~~)([\w+#.-]+)?\s$/
    return [textblockTypeInputRule({ find, type: this.type, getAttributes: ([, language = null]) => ({ language }) })]
  },

  addProseMirrorPlugins() {
    // If this extension is extended again, `parent` already contains this plugin.
    const others = this.parent?.().filter(({ spec }) => spec.key !== codeHighlightKey) ?? []
    return [...others, codeHighlightPlugin(this.name, codeLowlight, this.options.defaultLanguage)]
  },

  addKeyboardShortcuts() {
    const base = this.parent?.() ?? {}
    const { editor, name } = this
    return {
      ...base,
      ArrowUp: (key) => selectPreviewedBlock(editor, name, -1) || (base['ArrowUp']?.(key) ?? false),
      ArrowDown: (key) => selectPreviewedBlock(editor, name, 1) || (base['ArrowDown']?.(key) ?? false),
      Backspace: (key) => base['Backspace']?.(key) || deleteTowardPreviewedBlock(editor, name, -1),
      Delete: (key) => deleteTowardPreviewedBlock(editor, name, 1) || (base['Delete']?.(key) ?? false),
      Enter: (key) => openBlockSource(editor, name) || (base['Enter']?.(key) ?? false),
      Tab: () => indentCode(editor, 'in'),
      'Shift-Tab': () => indentCode(editor, 'out'),
    }
  },
})
