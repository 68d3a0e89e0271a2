/*
 * Provides the schema, keys and paste handling for an editor that holds a single line of plain
 * text. The schema rules out a second paragraph and marks, while the keymap gives Enter another
 * meaning and flattens pasted text before it reaches the document. `titleContent` wraps a string
 * in the structure that this schema expects.
 */
import { joinLines } from '@quorvel/ui/lib/one-line-text.ts'
import { Extension, Node, type Extensions, type JSONContent } from '@tiptap/core'
import { Placeholder, UndoRedo } from '@tiptap/extensions'
import { Plugin } from '@tiptap/pm/state'
import { RedoShortcut } from '../extensions/redo-shortcut.ts'
import { createSubmitShortcutExtension } from '../extensions/submit/submit-shortcut.ts'

/** Allows only one paragraph of plain text, so that typed and pasted text can't add lines or formatting. */
const TitleDocument = Node.create({ name: 'doc', topNode: true, content: 'paragraph' })
const TitleParagraph = Node.create({
  name: 'paragraph',
  content: 'text*',
  marks: '',
  parseHTML: () => [{ tag: 'p' }],
  renderHTML: () => ['p', 0],
})
const TitleText = Node.create({ name: 'text', group: 'inline' })

/**
 * An empty title gives a paragraph without content, because ProseMirror doesn't allow empty text
 * nodes.
 */
export const titleContent = (title: string): JSONContent => ({
  type: 'doc',
  content: [{ type: 'paragraph', ...(title && { content: [{ type: 'text', text: title }] }) }],
})

const createTitleKeymap = (onSubmit: () => void) =>
  Extension.create({
    name: 'titleKeymap',
    addKeyboardShortcuts() {
      const blur = () => {
        this.editor.view.dom.blur()
        return true
      }
      // Returning true marks a key as handled, so Shift+Enter does nothing at all.
      return {
        Enter: () => {
          // Runs before the blur, so that submitting comes ahead of whatever losing the focus sets
          // off.
          onSubmit()
          return blur()
        },
        'Shift-Enter': () => true,
        Escape: blur,
      }
    },
    // Joins pasted lines, because otherwise only the first one would be inserted.
    addProseMirrorPlugins: () => [
      new Plugin({
        props: {
          handlePaste: (view, event) => {
            const text = joinLines(event.clipboardData?.getData('text/plain') ?? '')
            if (text) view.dispatch(view.state.tr.insertText(text).scrollIntoView())
            // A paste without text, such as one with only a file, is left to the editor's other
            // handlers.
            return Boolean(text)
          },
        },
      }),
    ],
  })

interface TitleExtensionOptions {
  placeholder: () => string
  onSubmit: () => void
  /** Returns whether the submit shortcut was handled. */
  sendShortcut?: () => boolean
}

/**
 * The submit shortcut is only registered if `sendShortcut` exists at this moment. Setting it later
 * has no effect on these extensions.
 */
export const createTitleExtensions = ({ placeholder, onSubmit, sendShortcut }: TitleExtensionOptions): Extensions => [
  TitleDocument,
  TitleParagraph,
  TitleText,
  Placeholder.configure({ placeholder, showOnlyCurrent: false }),
  UndoRedo,
  RedoShortcut,
  createTitleKeymap(onSubmit),
  ...(sendShortcut ? [createSubmitShortcutExtension(sendShortcut)] : []),
]
