import type { MarkSpec, NodeSpec, NodeType, Schema } from '@tiptap/pm/model'
import { AbstractType, XmlElement, XmlFragment, XmlText } from 'yjs'

const items = new Set(['listItem', 'taskItem'])
const cells = new Set(['tableCell', 'tableHeader'])

function needsParagraph({ nodeName, firstChild }: XmlElement): boolean {
  if (firstChild === null) return items.has(nodeName) || cells.has(nodeName)
  return items.has(nodeName) && firstChild instanceof XmlElement && firstChild.nodeName !== 'paragraph'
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
    .filter(([name, value]) => Object.hasOwn(attrs, name) && !isValid(name, value, attrs[name]?.default))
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

function removeEmbedded(text: XmlText): void {
  let index = 0
  for (const { insert } of text.toDelta() as { insert: string | object }[])
    if (typeof insert === 'string') index += insert.length
    else text.delete(index, 1)
}

/** Removes marks and embedded objects that a text can't have in its place, and invalid values of other marks. */
function repairText(text: XmlText, { marks }: Schema, parent: NodeType | undefined): void {
  removeEmbedded(text)
  let index = 0
  for (const { insert, attributes = {} } of text.toDelta() as { insert: string; attributes?: object }[]) {
    for (const [name, values] of Object.entries(attributes)) {
      const mark = marks[name]
      const invalid = invalidAttributes(values ?? {}, mark?.spec)
      const valid = Object.fromEntries(Object.entries(values ?? {}).filter(([key]) => !invalid.includes(key)))
      if (!mark || !parent?.allowsMarkType(mark)) text.format(index, insert.length, { [name]: null })
      else if (invalid.length > 0) text.format(index, insert.length, { [name]: valid })
    }
    index += insert.length
  }
}

type Part = XmlElement | XmlText

const isPart = (type: unknown): type is Part => type instanceof XmlElement || type instanceof XmlText
const partsOf = (parent: XmlFragment): Part[] => parent.toArray().filter(isPart)

/** Returns all parts of a text in their order. Yjs's own `createTreeWalker` fails if another client has made whole blocks bold. */
export function allPartsOf(text: XmlFragment): Part[] {
  const found: Part[] = []
  const left = partsOf(text).toReversed()
  for (let part = left.pop(); part; part = left.pop()) {
    found.push(part)
    if (part instanceof XmlElement) for (const child of partsOf(part).toReversed()) left.push(child)
  }
  return found
}

/** Copies a part, so that it can be inserted elsewhere. First removes shared types from its attributes and texts, which Yjs can't copy. */
function copy(part: Part): Part {
  const removeSharedTypes = (type: Part): void => {
    if (type instanceof XmlText) return removeEmbedded(type)
    for (const [name, value] of Object.entries(type.getAttributes()))
      if ((value as unknown) instanceof AbstractType) type.removeAttribute(name)
    partsOf(type).forEach(removeSharedTypes)
  }
  removeSharedTypes(part)
  return part.clone()
}

/** Returns the type of a part. Returns undefined if only its content can be kept. */
function typeOf(part: Part, { nodes }: Schema): NodeType | undefined {
  if (part instanceof XmlText) return nodes['text']
  return part.nodeName === 'text' ? undefined : nodes[part.nodeName]
}

/**
 * Replaces what the schema doesn't know or doesn't allow in its place, for example blocks of a newer version. Its content stays,
 * in new paragraphs, list items or cells if necessary.
 */
function repairContent(parent: XmlFragment, { contentMatch }: NodeType, schema: Schema): void {
  let match = contentMatch
  let newLine: { paragraph: XmlElement; end: Part } | undefined
  const fit = (part: Part): Part[] => {
    const type = typeOf(part, schema)
    if (type?.isInline && newLine) {
      const next = copy(part)
      newLine.paragraph.insertAfter(newLine.end, [next])
      newLine.end = next
      return []
    }
    newLine = undefined
    const wrapping = type && match.findWrapping(type)
    if (!wrapping) return part instanceof XmlElement ? partsOf(part).flatMap(fit) : []
    match = match.matchType(wrapping[0] ?? type)!
    if (wrapping.length === 0) return [part.parent === parent ? part : copy(part)]
    let outer: Part = copy(part)
    for (const { name, inlineContent } of wrapping.toReversed()) {
      const element = new XmlElement(name)
      element.insert(0, [outer])
      if (inlineContent) newLine = { paragraph: element, end: outer }
      outer = element
    }
    return [outer]
  }
  let index = 0
  for (const part of parent.toArray()) {
    const fitting = isPart(part) ? fit(part) : []
    if (fitting[0] !== part) {
      parent.delete(index)
      parent.insert(index, fitting)
    }
    index += fitting.length
  }
}

/**
 * How many cells the tables of a text may lack. The editor adds cells until all rows of a table are as wide as the widest, and more
 * would block the window.
 */
const MOST_MISSING_CELLS = 5000

const cellsOf = (row: Part) => (row instanceof XmlElement ? partsOf(row) : [])

function countMissingCells(table: XmlElement): number {
  const rows = partsOf(table).map(cellsOf)
  const widths = rows.map(() => 0)
  const sizeOf = (cell: Part, name: string) => Number(cell.getAttribute(name)) || 1
  for (const [index, row] of rows.entries())
    for (const cell of row)
      for (let place = index; place < Math.min(index + sizeOf(cell, 'rowspan'), rows.length); place += 1)
        widths[place]! += sizeOf(cell, 'colspan')
  const widest = widths.reduce((most, width) => Math.max(most, width), 0)
  return widest * rows.length - rows.flat().length
}

/** If the tables of a text together lack too many cells, replaces those that lack most by the paragraphs in their cells. */
function replaceSparseTables(text: XmlFragment): void {
  const tables = allPartsOf(text)
    .filter((part) => part instanceof XmlElement && part.nodeName === 'table')
    .map((part) => ({ table: part as XmlElement, missing: countMissingCells(part as XmlElement) }))
    .toSorted((a, b) => a.missing - b.missing)
  let sum = 0
  for (const { table, missing } of tables) {
    sum += missing
    if (sum <= MOST_MISSING_CELLS) continue
    const parent = table.parent as XmlFragment
    const lines = partsOf(table)
      .flatMap(cellsOf)
      .flatMap((cell) => (cell instanceof XmlElement ? partsOf(cell) : []))
    parent.insertAfter(table, lines.map(copy))
    parent.delete(parent.toArray().indexOf(table))
  }
}

/**
 * Makes a shared text fit the schema. The binding would delete a whole block for one part that doesn't fit, and would do so for
 * every user. Such parts come from other clients, or from merging: if two users each delete another paragraph of the same list item
 * or table cell, none is left.
 *
 * Also removes invalid values and endless nesting. The page would fail to render or save them.
 */
export function repairSharedText(shared: unknown, schema: Schema): void {
  if (shared instanceof XmlText) {
    const { parent } = shared
    repairText(shared, schema, parent instanceof XmlElement ? schema.nodes[parent.nodeName] : undefined)
  } else if (shared instanceof XmlElement) {
    const type = schema.nodes[shared.nodeName]
    if (!type) return
    for (const name of invalidAttributes(shared.getAttributes(), type.spec)) shared.removeAttribute(name)
    if (needsParagraph(shared)) shared.insert(0, [new XmlElement('paragraph')])
    repairContent(shared, type, schema)
  } else if (shared instanceof XmlFragment) {
    removeDeepest(shared)
    repairContent(shared, schema.topNodeType, schema)
  }
  if (shared instanceof XmlFragment) for (const child of shared.toArray()) repairSharedText(child, schema)
  if (shared instanceof XmlFragment && shared.parent === null) replaceSparseTables(shared)
}
