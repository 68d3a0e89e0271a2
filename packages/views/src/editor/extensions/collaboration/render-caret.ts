import type { Collaborator } from '../options.ts'

/**
 * Renders another user's caret with their name. It is hidden from assistive technology. That also excludes the
 * name from text that is quoted in comments.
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
