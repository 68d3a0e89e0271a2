type KeyPress = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>

/** Tab with a modifier key is used for focus navigation and by the system. */
export const isPickerAcceptKey = ({ key, shiftKey, ctrlKey, metaKey, altKey }: KeyPress): boolean =>
  key === 'Enter' || (key === 'Tab' && !(shiftKey || ctrlKey || metaKey || altKey))

const byArrow: Partial<Record<string, 'next' | 'prev'>> = { ArrowDown: 'next', ArrowUp: 'prev' }
const byControl: Partial<Record<string, 'next' | 'prev'>> = { n: 'next', j: 'next', p: 'prev', k: 'prev' }

export function pickerNavigationDirection(event: KeyPress): 'next' | 'prev' | undefined {
  const { key, shiftKey, ctrlKey, metaKey, altKey } = event
  if (ctrlKey && !(metaKey || altKey || shiftKey)) return byArrow[key] ?? byControl[key.toLowerCase()]
  return byArrow[key]
}
