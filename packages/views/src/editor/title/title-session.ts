import { registerPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isPlainShortcut, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { Editor } from '@tiptap/core'
import { Selection } from '@tiptap/pm/state'
import type { Point } from '../content-editor-handle.ts'
import type { LiveRef } from '../extensions/options.ts'
import type { TitleEditorHandle, TitleEditorProps } from '../title-editor.tsx'
import { createTitleExtensions, titleContent } from './title-extensions.ts'

/** Whether the shortcut may submit the form around the title. Plain Enter only ends editing. */
export const titleShortcutSubmitAllowed = (chord: ShortcutChord | null): boolean =>
  chord !== null && !isPlainShortcut(chord, 'Enter')

/** Manages a title editor from mount to unmount. */
export class TitleSession implements TitleEditorHandle {
  readonly #props: LiveRef<TitleEditorProps>
  #editor: Editor | undefined
  /** The saved title. */
  #saved = ''
  /** The saved title that the text is based on. It is older than `#saved` if a colleague changes the title during an edit. */
  #base = ''
  #label = ''
  #focusTimer: ReturnType<typeof setTimeout> | undefined
  /** Whether the title was edited since the last `onBlur`. */
  #isEdited = false
  #unregister = () => {}

  constructor(props: LiveRef<TitleEditorProps>) {
    this.#props = props
  }

  /** Creates the editor, unless it exists already because its page was only hidden. */
  start(place: HTMLElement): void {
    if (this.#editor) return
    const { onSubmitShortcut, autoFocus, onReady } = this.#props.current
    this.#editor = new Editor({
      element: place,
      injectCSS: false,
      extensions: createTitleExtensions({
        placeholder: () => this.#props.current.placeholder ?? '',
        onSubmit: () => this.#props.current.onSubmit?.(),
        ...(onSubmitShortcut && { sendShortcut: () => this.#send() }),
      }),
      content: titleContent(this.#saved),
      editorProps: { attributes: () => ({ dir: 'auto', 'aria-multiline': 'false', 'aria-label': this.#label }) },
      onUpdate: () => {
        this.#isEdited = true
        this.#props.current.onChange?.(this.getText())
      },
      onBlur: () => this.#leave(),
    })
    this.#unregister = registerPendingText(this.reportEdit)
    window.addEventListener('pointerdown', this.#onPress, true)
    onReady?.()
    if (autoFocus) this.#focusTimer = setTimeout(() => this.focus(), 50)
  }

  end(): void {
    clearTimeout(this.#focusTimer)
    this.#unregister()
    window.removeEventListener('pointerdown', this.#onPress, true)
    this.#editor?.destroy()
    this.#editor = undefined
  }

  /** Applies the saved title, unless the user is editing it. */
  follow(title: string): void {
    const before = this.#saved
    this.#saved = title
    if (!this.#editor?.isFocused || [before, title].includes(this.getText())) this.#showSaved()
  }

  #showSaved(): void {
    this.#base = this.#saved
    if (this.getText() === this.#saved) return
    const content = titleContent(this.#saved)
    // The change must not be undoable, because the user hasn't made it.
    this.#editor?.chain().setMeta('addToHistory', false).setContent(content, { emitUpdate: false }).run()
  }

  /** Calls `onBlur`, once for each edit. The page can be left before the browser reports the blur. */
  readonly reportEdit = (): void => {
    if (!this.#isEdited) return
    this.#isEdited = false
    this.#props.current.onBlur?.(this.getText())
    // The user has changed the title back, but a colleague has changed it meanwhile.
    if (this.#base !== this.#saved && this.getText().trim() === this.#base) this.#showSaved()
  }

  /** A press on a button leaves the focus in the title, but what the button does may need the new title. */
  readonly #onPress = ({ target }: PointerEvent): void => {
    if (!this.#editor?.view.dom.contains(target as Node)) this.reportEdit()
  }

  #leave(): void {
    this.reportEdit()
    // If the whole window loses the focus, the element stays active and editing continues afterwards.
    const isLeft = document.activeElement !== this.#editor?.view.dom
    if (this.#props.current.isRequired && isLeft && this.getText().trim() === '') this.#showSaved()
  }

  name(label: string): void {
    this.#label = label
    // An empty transaction makes the editor render the placeholder again.
    this.#editor?.view.dispatch(this.#editor.state.tr)
  }

  getText(): string {
    return this.#editor?.state.doc.textContent ?? ''
  }

  focus(): void {
    if (this.#editor) this.#focusAt(Selection.atEnd(this.#editor.state.doc))
  }

  focusAtCoords({ x, y }: Point): void {
    const found = this.#editor?.view.posAtCoords({ left: x, top: y })
    if (this.#editor && found) this.#focusAt(Selection.near(this.#editor.state.doc.resolve(found.pos)))
    else this.focus()
  }

  #focusAt(selection: Selection): void {
    const { state, view } = this.#editor!
    view.dispatch(state.tr.setSelection(selection).scrollIntoView())
    view.focus()
  }

  #send(): boolean {
    const { onSubmitShortcut } = this.#props.current
    if (!onSubmitShortcut || !titleShortcutSubmitAllowed(getShortcut('send'))) return false
    onSubmitShortcut()
    return true
  }
}
