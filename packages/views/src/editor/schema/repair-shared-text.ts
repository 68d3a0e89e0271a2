import { XmlElement, type XmlFragment } from 'yjs'

const items = new Set(['listItem', 'taskItem'])
const cells = new Set(['tableCell', 'tableHeader'])

/** The attributes that must be text if they are set. */
const texts: Record<string, readonly string[] | undefined> = {
  image: ['src', 'alt', 'title'],
  fileCard: ['href', 'filename'],
  codeBlock: ['language', 'meta'],
  blockMath: ['expression'],
}

function needsParagraph({ nodeName, firstChild }: XmlElement): boolean {
  if (cells.has(nodeName)) return firstChild === null
  return items.has(nodeName) && !(firstChild instanceof XmlElement && firstChild.nodeName === 'paragraph')
}

/**
 * Adds missing paragraphs to list items and table cells. They get lost if two users each delete another paragraph
 * of the same item. The binding would then delete the item with all nested content, or the cell, which would shift
 * its row. It would do so for every user.
 *
 * Also removes values of the wrong type, which other clients can store. The page would fail to render them.
 */
export function repairSharedText(parent: XmlFragment): void {
  for (const child of parent.toArray()) {
    if (!(child instanceof XmlElement) || child.nodeName === 'paragraph') continue
    for (const name of texts[child.nodeName] ?? [])
      if (typeof (child.getAttribute(name) ?? '') !== 'string') child.removeAttribute(name)
    if (needsParagraph(child)) child.insert(0, [new XmlElement('paragraph')])
    repairSharedText(child)
  }
}
