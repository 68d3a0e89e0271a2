import { isShortcutModifierKey } from './shortcut-event.ts'

const matches = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null

/** Input fields that take no letters keep the page's shortcuts working. */
const notTyped = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit']
const editable = [
  `input${notTyped.map((type) => `:not([type=${type}])`).join('')}`,
  'textarea',
  'select',
  '[contenteditable]:not([contenteditable=false])',
  '[role=textbox]',
].join(',')

/** Whether somebody types there. */
export const isEditableShortcutTarget = (target: EventTarget | null): boolean => matches(target, editable)

/** Whether it lies in a layer above the page: a menu, a popover or a dialog. */
export const isPortalLayerShortcutTarget = (target: EventTarget | null): boolean =>
  matches(target, '[role=menu], [role=listbox], [role=dialog], [role=alertdialog], [data-base-ui-portal]')

/** Whether it is the field that records a new shortcut at this moment. */
export const isShortcutRecorderTarget = (target: EventTarget | null): boolean =>
  matches(target, '[data-shortcut-recorder]')

/** Safari's and older input methods tell their keys by the code 229 alone. */
export const isImeComposing = (event: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>): boolean =>
  event.isComposing || event.keyCode === 229

/** What no shortcut of the frame ever looks at: keys that are handled, held down, or part of a word being composed. */
export const shouldIgnoreGlobalShortcutEvent = (event: KeyboardEvent): boolean =>
  event.defaultPrevented || event.repeat || isImeComposing(event) || isShortcutRecorderTarget(event.target)

/** Whether a press may act as a single-key shortcut of the page. */
export const isPageShortcutEvent = (event: KeyboardEvent): boolean =>
  !shouldIgnoreGlobalShortcutEvent(event) &&
  !(event.ctrlKey || event.metaKey || event.altKey || isShortcutModifierKey(event.key)) &&
  !isEditableShortcutTarget(event.target) &&
  !isPortalLayerShortcutTarget(event.target)
