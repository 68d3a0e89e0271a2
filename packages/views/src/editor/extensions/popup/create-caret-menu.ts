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
  /** An additional condition on the trigger's position and the text after it. */
  canOpenAt?: (doc: Node, position: number, query: string) => boolean
}

/** Menus don't open in code, where "@" and "/" are ordinary characters. */
const isCode = (doc: Node, position: number): boolean =>
  doc.resolve(position).parent.type.spec.code === true ||
  doc.nodeAt(position)?.marks.some(({ type }) => type.spec.code) === true

/** Creates a menu that opens at the caret when the user types its trigger. */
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
  // Input methods insert this full-width space.
  allowedPrefixes: [' ', '\u3000'],
  pluginKey: popup.pluginKey,
  items: ({ query }) => items(query),
  allow: ({ editor, state: { doc }, range: { from, to } }) =>
    isTriggerArmedAt(editor, from) && !isCode(doc, from) && canOpenAt(doc, from, doc.textBetween(from + 1, to)),
  // The popup handles outside clicks itself, because clicks on the text's context menu don't count.
  dismissOnOutsideClick: false,
  render: createSuggestionPopupRender(popup),
  ...(command && { command }),
  ...(allowSpaces && { allowSpaces }),
  ...(findSuggestionMatch && { findSuggestionMatch }),
})
