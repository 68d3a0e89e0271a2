/**
 * Focuses an element that opens for editing. In a field of one line, the text is selected, so that typing replaces it. In a
 * longer text, typing continues at the end.
 */
export function focusField(field: HTMLElement | null, options?: FocusOptions): void {
  field?.focus(options)
  if (field instanceof HTMLInputElement) field.select()
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length)
}
