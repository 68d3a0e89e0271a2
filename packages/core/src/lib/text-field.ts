/** Input types without text. */
const notTyped = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit']
export const TEXT_FIELD = [
  `input${notTyped.map((type) => `:not([type=${type}])`).join('')}`,
  'textarea',
  'select',
  '[contenteditable]:not([contenteditable=false])',
  '[role=textbox]',
].join(',')

/** Whether the target is a text field or another element that takes letters, or is inside one. */
export const isInTextField = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(TEXT_FIELD) !== null

/** Whether the key types a character other than a space. AltGr types characters, and is reported as Ctrl and Alt. */
export const typesCharacter = (event: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>): boolean =>
  /^\S$/u.test(event.key) && !event.metaKey && event.ctrlKey === event.altKey

/** Marks a search field in which people search several times in a row, for example to add several members. */
export const ADDS_SEVERAL = { 'data-adds-several': '' }

/**
 * Whether people usually continue typing in this field after they press a button or send its text. That applies to multi-line
 * fields, and to searches with `ADDS_SEVERAL`.
 */
export const takesMoreText = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.matches('textarea, [contenteditable=true], [data-adds-several]')

/**
 * Ends the edit in the focused field, so that it saves what it saves when it is left. Call it before the field is
 * removed, because React reports no blur for that. The field keeps the focus, in case it stays.
 */
export const leaveFocusedField = (): void => {
  const { activeElement: field } = document
  if (!field || !isInTextField(field)) return
  field.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  // If the field is hidden instead, the browser reports a second blur. Unless more was typed, it must not save again.
  const repetition = new AbortController()
  const { signal } = repetition
  field.addEventListener('input', () => repetition.abort(), { signal })
  field.addEventListener(
    'focusout',
    (event) => {
      event.stopPropagation()
      repetition.abort()
    },
    { signal },
  )
}
