import { withoutUnseenParts } from '@quorvel/ui/markdown/unseen-parts.ts'
import { getSchema } from '@tiptap/core'
import { DOMParser, Node as DocumentNode, Slice } from '@tiptap/pm/model'
import { copiedText, createCopySerializer, shownLabel, withoutSurroundings } from '../editor/copy/copied-content.ts'
import { raiseDigits } from '../editor/extensions/paste/raise-digits.ts'
import { createMarkdownSchemaExtensions } from '../editor/schema/extensions.ts'
import { parseMarkdownChunked } from '../editor/schema/parse-markdown-chunked.ts'
import { preprocessMarkdown } from '../editor/schema/preprocess-markdown.ts'

const schema = getSchema(createMarkdownSchemaExtensions())
const parser = DOMParser.fromSchema(schema)
const serializer = createCopySerializer(schema)

/** A document that loads no images. */
const inert = document.implementation.createHTMLDocument()

/** Returns the text and HTML that an editor with this content would copy. */
function flavoursOf({ content }: DocumentNode | Slice): { text: string; html: string } {
  const slice = withoutSurroundings(Slice.maxOpen(content, false))
  const wrapper = inert.createElement('div')
  wrapper.append(serializer.serializeFragment(slice.content, { document: inert }))
  // Editors recognise content of their own by this attribute.
  wrapper.firstElementChild?.setAttribute('data-pm-slice', `${slice.openStart} ${slice.openEnd} []`)
  return { text: copiedText(schema, slice), html: wrapper.innerHTML }
}

function createElement(tag: string, attributes: Record<string, string>, ...content: (Node | string)[]): Element {
  const element = inert.createElement(tag)
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value)
  element.append(...content)
  return element
}

/** Elements that the editor recognises by their attributes. Their visible content isn't part of the stored text. */
const atoms = '[data-mention-type], [data-expression], [data-type="slash-command"], div[data-type="fileCard"]'

/** Returns what to copy instead of a file, a formula, a preview of code, or a chip. */
function replacementOf(element: HTMLElement): Node | undefined {
  const { src, alt = '', code, language, mentionType, label } = element.dataset
  if (src) return createElement('img', { src, alt })
  if (code) return createElement('pre', {}, createElement('code', { class: `language-${language}` }, code))
  // The chip of a plain URL.
  const link = mentionType && label === undefined && element.querySelector('a')
  if (link) return createElement('a', { href: link.href }, link.href)
  if (!element.matches(atoms)) return undefined
  const copy = inert.importNode(element)
  const shown = mentionType && shownLabel(element)
  if (shown) copy.dataset['label'] = shown
  return copy
}

/**
 * Whether the selection ends before the element's text. A triple click on a paragraph also selects up to the next text, which can be
 * in a chip.
 */
function endsBeforeTextOf(element: Element, { endContainer, endOffset }: Range): boolean {
  if (!element.contains(endContainer)) return false
  const selected = new Range()
  selected.setStart(element, 0)
  selected.setEnd(endContainer, endOffset)
  return selected.toString() === ''
}

/** Copies what is selected and visible of a node. Returns undefined if that is nothing. */
function copyVisible(node: Node, range: Range): Node | undefined {
  if (!range.intersectsNode(node)) return undefined
  if (node instanceof Text) {
    // Elements in a closed section are invisible by themselves.
    if (node.parentElement!.matches('details:not([open])')) return undefined
    const [from, to] = [range.startContainer, range.endContainer]
    const text = node.data.slice(node === from ? range.startOffset : 0, node === to ? range.endOffset : undefined)
    return text ? inert.createTextNode(text) : undefined
  }
  if (!(node instanceof HTMLElement)) return undefined
  const { display, userSelect } = getComputedStyle(node)
  const isVisible = display === 'contents' || node.checkVisibility({ visibilityProperty: true })
  if (!isVisible || userSelect === 'none') return undefined
  const replacement = replacementOf(node)
  if (replacement) return endsBeforeTextOf(node, range) ? undefined : replacement

  const children = Array.from(node.childNodes, (child) => copyVisible(child, range))
  const first = children.findIndex(Boolean)
  if (first < 0 && children.length > 0) return undefined
  // Images are blocks in the editor, and would leave an empty paragraph. What stands around texts, such as names, has no formatting.
  const isPlain = children.some((child) => child?.nodeName === 'IMG') || !node.closest('.written-content')
  const copy = isPlain ? inert.createElement(display.startsWith('inline') ? 'span' : 'div') : inert.importNode(node)
  // The rest of a list keeps its numbers, and the rest of a table its columns.
  if (copy instanceof HTMLOListElement) copy.start += first
  const missing = copy instanceof HTMLTableRowElement ? () => inert.createElement('td') : () => ''
  // Leaves out the line break that only gives an empty paragraph its height.
  if (children.length > 1 || children[0]?.nodeName !== 'BR') copy.append(...children.map((child) => child ?? missing()))
  return copy
}

/**
 * Writes the selection to the clipboard in the way the editor copies its own text. `root` contains it with its context, so that a
 * part of a list is still a list.
 */
export function copySelection(clipboard: DataTransfer, range: Range, root: Element): void {
  const container = inert.createElement('div')
  container.append(copyVisible(root, range) ?? '')
  // Text from a single cell is copied without its table.
  const cells = Array.from(container.querySelectorAll('td, th')).filter(({ textContent }) => textContent)
  if (cells.length === 1 && cells[0]!.textContent === container.textContent)
    container.replaceChildren(createElement('p', {}, ...cells[0]!.childNodes))
  raiseDigits(container)
  const { text, html } = flavoursOf(parser.parseSlice(container, { preserveWhitespace: true }))
  clipboard.setData('text/plain', text)
  clipboard.setData('text/html', html)
}

/** Returns what a copy of a stored text consists of. */
export function readMarkdown(markdown: string, cdnDomain: string): { text: string; html: string } {
  const seen = preprocessMarkdown(withoutUnseenParts(markdown), { cdnDomain })
  return flavoursOf(DocumentNode.fromJSON(schema, parseMarkdownChunked(seen)))
}
