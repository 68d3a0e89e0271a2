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

const isNumber = (value: unknown) => typeof value === 'number' && Number.isFinite(value)

/** The smallest and largest values of attributes that decide how much is written or rendered. */
const limits: Record<string, [number, number]> = {
  level: [1, 6],
  start: [0, 999_999_999],
  colspan: [1, 50],
  rowspan: [1, 50],
}

function isValid(name: string, value: unknown, initial: unknown): boolean {
  if (value === initial) return true
  if (sizes.has(name)) return [value].flat().every(isNumber)
  const [least, most] = limits[name] ?? []
  if (least !== undefined && most !== undefined)
    return Number.isInteger(value) && Number(value) >= least && Number(value) <= most
  return typeof value === typeof (initial ?? '')
}

/** Returns the names of the attributes that have neither the schema's default nor a value that an editor could have stored. */
const invalidAttributes = (values: object, { attrs = {} }: NodeSpec | MarkSpec = {}): string[] =>
  Object.entries(values)
    .filter(([name, value]) => name in attrs && !isValid(name, value, attrs[name]?.default))
    .map(([name]) => name)

/** Lists in lists take two levels each. Reading or writing thousands of levels would fail. */
const DEEPEST = 200

/** Deletes what is nested too deeply, from the inside out, because Yjs can't delete thousands of levels at once. */
function removeDeepest(text: XmlFragment): void {
  const levels = [[text]]
  for (let level = levels[0]!; level.length > 0; levels.push(level))
    level = level.flatMap((parent) => parent.toArray().filter((child) => child instanceof XmlFragment))
  text.doc?.transact(() => {
    for (const parent of levels.slice(DEEPEST).toReversed().flat()) parent.delete(0, parent.length)
  })
}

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
 * Also removes invalid values and endless nesting, which other clients can store. The page would fail to render or save them.
 */
export function repairSharedText(shared: unknown, schema: Schema): void {
  if (shared instanceof XmlFragment && !(shared instanceof XmlElement)) removeDeepest(shared)
  if (shared instanceof XmlText) repairMarks(shared, schema)
  if (shared instanceof XmlElement) {
    const { nodeName } = shared
    for (const name of invalidAttributes(shared.getAttributes(), schema.nodes[nodeName]?.spec))
      shared.removeAttribute(name)
    if (needsParagraph(shared)) shared.insert(0, [new XmlElement('paragraph')])
  }
  if (shared instanceof XmlFragment) for (const child of shared.toArray()) repairSharedText(child, schema)
}
