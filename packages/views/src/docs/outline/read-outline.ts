export interface OutlineHeading {
  level: number
  /** Trimmed, never empty. */
  text: string
  element: HTMLElement
}

const hiddenMarks = '[hidden], [aria-hidden=true], [inert]'

/** The element in which a rich-text editor keeps its text. */
export const editorContentIn = (root: Element): HTMLElement | null => root.querySelector<HTMLElement>('.ProseMirror')

/** A colleague's caret inside a heading carries their name, which is no part of it. */
function textOf(heading: Element): string {
  if (!heading.querySelector('.collaborator-caret')) return heading.textContent.trim()
  const copy = heading.cloneNode(true) as Element
  for (const caret of copy.querySelectorAll('.collaborator-caret')) caret.remove()
  return copy.textContent.trim()
}

/** The top-level headings of the text that is edited inside `root`. */
export function readOutline(root: Element): OutlineHeading[] {
  const headings = editorContentIn(root)?.querySelectorAll<HTMLElement>(':scope > :is(h1, h2, h3)') ?? []
  return [...headings].flatMap((element) => {
    // An editor that is still mounting out of sight has no positions yet.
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
