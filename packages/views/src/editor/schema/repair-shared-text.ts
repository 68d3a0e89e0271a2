import type { MarkSpec, NodeSpec, Schema } from '@tiptap/pm/model'
import { XmlElement, XmlFragment, XmlText } from 'yjs'

const items = new Set(['listItem', 'taskItem'])
const cells = new Set(['tableCell', 'tableHeader'])

function needsParagraph({ nodeName, firstChild }: XmlElement): boolean {
  if (cells.has(nodeName)) return firstChild === null
  return items.has(nodeName) && !(firstChild instanceof XmlElement && firstChild.nodeName === 'paragraph')
}

/** These are the only attributes without a default that don't hold text. */
const sizes = new Set(['width', 'height', 'colwidth'])

/** Returns the names of the attributes whose values are neither the schema's default nor have its type. */
const invalidAttributes = (values: object, { attrs = {} }: NodeSpec | MarkSpec = {}): string[] =>
  Object.entries(values).flatMap(([name, value]) => {
    const initial: unknown = attrs[name]?.default
    const isValid = value === initial || typeof value === typeof (initial ?? '')
    return name in attrs && !sizes.has(name) && !isValid ? [name] : []
  })

function repairMarks(text: XmlText, schema: Schema): void {
  let index = 0
  for (const { insert, attributes = {} } of text.toDelta() as { insert: string | object; attributes?: object }[]) {
    const length = typeof insert === 'string' ? insert.length : 1
    for (const [mark, values] of Object.entries(attributes)) {
      const invalid = invalidAttributes(values ?? {}, schema.marks[mark]?.spec)
      const valid = Object.fromEntries(Object.entries(values ?? {}).filter(([name]) => !invalid.includes(name)))
      if (invalid.length > 0) text.format(index, length, { [mark]: valid })
    }
    index += length
  }
}

/**
 * Adds missing paragraphs to list items and table cells. They get lost if two users each delete another paragraph
 * of the same item. The binding would then delete the item with all nested content, or the cell, which would shift
 * its row. It would do so for every user.
 *
 * Also removes values of the wrong type, which other clients can store. The page would fail to render or save them.
 */
export function repairSharedText(shared: unknown, schema: Schema): void {
  if (shared instanceof XmlText) repairMarks(shared, schema)
  if (shared instanceof XmlElement) {
    const { nodeName } = shared
    for (const name of invalidAttributes(shared.getAttributes(), schema.nodes[nodeName]?.spec))
      shared.removeAttribute(name)
    if (needsParagraph(shared)) shared.insert(0, [new XmlElement('paragraph')])
  }
  if (shared instanceof XmlFragment) for (const child of shared.toArray()) repairSharedText(child, schema)
}
