import { XmlElement, type XmlFragment } from 'yjs'

const items = new Set(['listItem', 'taskItem'])
const cells = new Set(['tableCell', 'tableHeader'])

function needsParagraph({ nodeName, firstChild }: XmlElement): boolean {
  if (cells.has(nodeName)) return firstChild === null
  return items.has(nodeName) && !(firstChild instanceof XmlElement && firstChild.nodeName === 'paragraph')
}

/**
 * Two people can each take another paragraph out of the same list item or cell. Whoever reads such a text through the binding
 * would delete the item with all that is nested in it, or the cell, which moves its neighbours into other columns: for everyone.
 * With a paragraph to begin with they stay.
 */
export function repairSharedText(parent: XmlFragment): void {
  for (const child of parent.toArray()) {
    if (!(child instanceof XmlElement) || child.nodeName === 'paragraph') continue
    if (needsParagraph(child)) child.insert(0, [new XmlElement('paragraph')])
    repairSharedText(child)
  }
}
