import type { Node } from '@tiptap/pm/model'
import type { SuggestionOptions } from '@tiptap/suggestion'
import { isTriggerArmedAt } from '../arming/suggestion-trigger-arming.ts'
import { createSuggestionPopupRender } from './create-suggestion-popup-render.ts'
import type { SuggestionPopupOptions } from './popup-options.ts'

export type CaretMenu = Omit<SuggestionOptions, 'editor'>

interface CaretMenuOptions<Item, ListProps extends object>
  extends
    SuggestionPopupOptions<Item, ListProps>,
    Pick<SuggestionOptions<Item, Item>, 'command' | 'allowSpaces' | 'findSuggestionMatch'> {
  char: '@' | '/'
  items: (query: string) => Item[]
  /** A further condition on the trigger's place, and on what was typed after it. */
  canOpenAt?: (doc: Node, position: number, query: string) => boolean
}

/** In code, "@" and "/" are what they are. */
const isCode = (doc: Node, position: number): boolean =>
  doc.resolve(position).parent.type.spec.code === true ||
  doc.nodeAt(position)?.marks.some(({ type }) => type.spec.code) === true

/** A menu that opens at the caret when somebody types its trigger. */
export const createCaretMenu = <Item, ListProps extends object>({
  char,
  items,
  command,
  canOpenAt = () => true,
  allowSpaces,
  findSuggestionMatch,
  ...popup
}: CaretMenuOptions<Item, ListProps>): CaretMenu => ({
  char,
  // Input methods write a wide space.
  allowedPrefixes: [' ', '\u3000'],
  pluginKey: popup.pluginKey,
  items: ({ query }) => items(query),
  allow: ({ editor, state: { doc }, range: { from, to } }) =>
    isTriggerArmedAt(editor, from) && !isCode(doc, from) && canOpenAt(doc, from, doc.textBetween(from + 1, to)),
  // The popup looks for itself: a context menu that was opened on the text is not outside.
  dismissOnOutsideClick: false,
  render: createSuggestionPopupRender(popup),
  ...(command && { command }),
  ...(allowSpaces && { allowSpaces }),
  ...(findSuggestionMatch && { findSuggestionMatch }),
})
