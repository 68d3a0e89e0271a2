import { CodeBlockSchema } from '../../schema/code-block.ts'
import { codeHighlightPlugin } from './code-highlight-plugin.ts'
import { codeLowlight } from './code-lowlight.ts'
import { deleteTowardPreviewedBlock, openBlockSource, selectPreviewedBlock } from './previewed-block.ts'

export const CodeBlockExtension = CodeBlockSchema.extend({
  addProseMirrorPlugins() {
    return [...(this.parent?.() ?? []), codeHighlightPlugin(this.name, codeLowlight, this.options.defaultLanguage)]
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
    }
  },
})
