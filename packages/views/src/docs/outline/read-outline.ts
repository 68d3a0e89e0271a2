export interface OutlineHeading {
  level: number
  /** The heading's text without surrounding spaces. It is never empty. */
  text: string
  element: HTMLElement
}

const hiddenMarks = '[hidden], [aria-hidden=true], [inert]'

/** Returns the content element of the rich-text editor inside `root`. */
export const editorContentIn = (root: Element): HTMLElement | null => root.querySelector<HTMLElement>('.ProseMirror')

/** Returns the heading's text without the name labels of collaborators' carets. */
function textOf(heading: Element): string {
  if (!heading.querySelector('.collaborator-caret')) return heading.textContent.trim()
  const copy = heading.cloneNode(true) as Element
  for (const caret of copy.querySelectorAll('.collaborator-caret')) caret.remove()
  return copy.textContent.trim()
}

/** Returns the top-level headings of the text that is edited inside `root`. */
export function readOutline(root: Element): OutlineHeading[] {
  const headings = editorContentIn(root)?.querySelectorAll<HTMLElement>(':scope > :is(h1, h2, h3)') ?? []
  return [...headings].flatMap((element) => {
    // A hidden editor is still mounting and has no layout yet.
    if (element.closest(hiddenMarks)) return []
    const text = textOf(element)
    return text ? [{ level: Number(element.tagName.slice(1)), text, element }] : []
  })
}

export const sameOutline = (one: readonly OutlineHeading[], other: readonly OutlineHeading[]): boolean =>
  one.length === other.length &&
  one.every(
    ({ element, level, text }, at) =>
      element === other[at]?.element && level === other[at].level && text === other[at].text,
  )
