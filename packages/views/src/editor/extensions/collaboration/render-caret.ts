import type { Collaborator } from '../options.ts'

/**
 * Where somebody else writes, with their name. Hidden from assistive technology and thereby from the text that comments quote:
 * a quote that passes a caret must not hold the name.
 */
export function renderCaret({ id, kind = 'member', name = '', color }: Collaborator): HTMLElement {
  const caret = document.createElement('span')
  caret.className = 'collaborator-caret'
  caret.ariaHidden = 'true'
  if (id) caret.dataset['collaborator'] = `${kind}:${id}`
  const label = document.createElement('span')
  label.textContent = name
  if (color) [caret.style.borderColor, label.style.backgroundColor] = [color, color]
  caret.append(label)
  return caret
}
