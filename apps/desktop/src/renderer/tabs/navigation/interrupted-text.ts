import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { focusOrigin, portalOf, textInUse } from '@quorvel/ui/lib/focus-origin.ts'
import { lastInput } from '@quorvel/ui/lib/last-input.ts'
import { hasChanges, textFieldsIn } from '@quorvel/ui/lib/typed-text.ts'
import type { TiptapEditorHTMLElement } from '@tiptap/core'
import { isInPage } from './scroll-restoration.ts'

type Text = HTMLInputElement & TiptapEditorHTMLElement

/** For each page that was left while somebody was writing: the text, by its name and its place among those with that name. */
const interrupted = new Map<string, { name: string; index: number; caret: number | null }>()

const shownPage = () => document.documentElement.dataset['page'] ?? ''
const nameOf = (text: Element) => `${text.tagName} ${text.ariaLabel}`
const textsNamed = (name: string) =>
  textFieldsIn(document.body).filter((text) => nameOf(text) === name && isInPage(text) && text.checkVisibility())

function rememberText(): void {
  let text = focusOrigin(textInUse()?.element ?? document.activeElement)
  // The palette or menu that opens the next page has taken the focus from the text.
  while (text && (portalOf(text.element) || !isInTextField(text.element))) text = text.before
  const last = interrupted.get(shownPage())
  interrupted.delete(shownPage())
  // A title is finished when somebody leaves it.
  if (!text || text.element.ariaMultiLine === 'false') return
  const { editor, selectionStart } = text.element as Text
  const name = nameOf(text.element)
  // Whoever has only read or copied a text isn't writing there, unless they have just come back to it.
  if (!hasChanges(text.element) && name !== last?.name) return
  const index = textsNamed(name).indexOf(text.element)
  interrupted.set(shownPage(), { name, index, caret: editor ? editor.state.selection.head : selectionStart })
}

/** Returns false if the text isn't there yet, or is empty because it was sent meanwhile. */
function goOnWriting(): boolean {
  const place = interrupted.get(shownPage())
  const { activeElement } = document
  // Whoever is writing beside the page, such as in the floating chat, goes on there. A page that was left can still have the focus.
  if (!place || (isInTextField(activeElement) && !isInPage(activeElement) && activeElement!.checkVisibility()))
    return true
  const text = textsNamed(place.name)[place.index] as Text | undefined
  if (!text || !(text.value ?? text.textContent)) return false
  if (text.editor) return text.editor.commands.focus(place.caret, { scrollIntoView: false })
  text.focus({ preventScroll: true })
  if (place.caret !== null) text.setSelectionRange(place.caret, place.caret)
  return true
}

/** Whether a shortcut of the page has opened the next one, such as J or the down arrow. */
function isShortcut(input: Event | undefined): boolean {
  if (!(input instanceof KeyboardEvent) || isInTextField(input.target)) return false
  return !(input.ctrlKey || input.metaKey || input.altKey || input.key === 'Enter')
}

let observer: MutationObserver | undefined

/**
 * Call it when the address has changed and the page before is still shown. Whoever is writing there goes on when that page opens again,
 * unless a shortcut such as J opens it: the next J must not be typed into the text.
 */
export function keepInterruptedText(): void {
  rememberText()
  observer?.disconnect()
  const [left, input] = [shownPage(), lastInput()]
  if (interrupted.size === 0 || isShortcut(input)) return
  // Editors appear after their page. Whoever has pressed a key or button by then does something else.
  observer = new MutationObserver(() => {
    // The palette keeps the focus until it has closed.
    const isOpen = shownPage() !== left && !portalOf(document.activeElement!)
    if (lastInput() !== input || (isOpen && goOnWriting())) observer?.disconnect()
  })
  // Settings change before their address does.
  observer.observe(document.documentElement, { childList: true, subtree: true, attributeFilter: ['data-page'] })
}
