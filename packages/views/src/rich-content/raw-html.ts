import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { withoutHiddenWords } from '@quorvel/ui/markdown/hidden-words.ts'
import DOMPurify from 'dompurify'
import { DEEPEST, isElement, type Leaf, type TreeElement, type TreeNode } from './markdown-tree.ts'

/** Marks elements that were created from Markdown. The name is random, so that HTML in a text can't imitate them. */
const MARK = `data-markdown-${generateUUID()}`

const words = (text: string) => text.split(/\s+/)

/**
 * The HTML that texts may contain. Ids, classes and styles are removed, because the page uses ids and classes to
 * find comments and styles could cover the page. Only the class for the language of code is allowed.
 */
const allowed = {
  ALLOWED_TAGS:
    words(`a abbr b bdi bdo blockquote br cite code dd del details dfn div dl dt em figcaption figure h1 h2 h3 h4 h5 h6 hr i
    img ins kbd li mark ol p pre q rp rt ruby s samp small span strike strong sub summary sup table tbody td tfoot th thead time tr tt u ul
    var wbr caption center section input label`),
  ALLOWED_ATTR:
    words(`${MARK} href src alt title width height align colspan rowspan start reversed open dir lang datetime cite class
    data-type data-href data-filename`),
  ADD_URI_SAFE_ATTR: [MARK, 'data-filename'],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  // By default, DOMPurify would remove `<ms>` and `<desc>`, which can be placeholders in a command, with all words after them.
  FORBID_CONTENTS: [],
  ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel|mention|slash):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
  RETURN_DOM_FRAGMENT: true as const,
}

const reactNames: Record<string, string> = { colspan: 'colSpan', rowspan: 'rowSpan', datetime: 'dateTime' }
const flags = new Set(['open', 'reversed'])

// Comments and the `dropped` elements are removed completely, because the HTML parser would look for their end in the
// Markdown that follows.
const invisible = String.raw`<!--[^]*?(?:-->|$)|<\?[^]*?(?:\?>|$)|<!\[CDATA\[[^]*?(?:\]\]>|$)|<![a-z][^>]*(?:>|$)`
const dropped = 'script|style|iframe|noembed|noframes|svg|math'
/** Tags that are removed while their text is kept. */
const unwrapped = `${dropped}|textarea|title|xmp|noscript|plaintext|template|select|frameset`
const swallowed = new RegExp(
  `${invisible}|<(${dropped})\\b[^]*?(?:</\\1\\s*>|$)|</?(?:${unwrapped})\\b[^>]*(?:>|$)`,
  'gi',
)
const escapeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

const tagOrBracket = /<\/?[a-z](?:[^<>"']|"[^"]*"|'[^']*'){0,4000}>|</gi

/** Escapes incomplete tags, which would otherwise include the Markdown that follows. */
const prepareHtml = (html: string) =>
  html.replace(swallowed, ' ').replace(tagOrBracket, (tag) =>
    // Removes event handlers before parsing. The parser wouldn't run them, but each one would be reported as a CSP violation.
    tag === '<' ? '&lt;' : tag.replace(/\son\w+\s*=/gi, ' data-off='),
  )

const blockLeaves = new Set(['code', 'fileCard'])
/** Elements that only Markdown may create. */
const reserved = new Set(['input', 'label', 'section'])
const voidTags = new Set(['br', 'hr', 'img', 'input'])
/** Elements in which whitespace between the children is ignored. */
const structural = new Set(['TABLE', 'THEAD', 'TBODY', 'TFOOT', 'TR', 'UL', 'OL'])

/** The browser needs minutes for a table whose cells span millions of columns and rows, and seconds for many that span 50. */
const WIDEST_CELL = 20

function propsOf(element: Element): Record<string, unknown> {
  const props: Record<string, unknown> = {}
  for (const { name, value: written } of element.attributes) {
    const value = withoutHiddenWords(written)
    // A high table would move everything below it out of sight.
    if (name === 'height' && element.tagName !== 'IMG') continue
    // With another type, such as that of a formula, the element's attributes would be copied instead of its visible text.
    if (name === 'data-type' && value !== 'fileCard') continue
    if (name === 'class') {
      const language = element.tagName === 'CODE' && /(?:^|\s)(language-[\w#+.-]+)/.exec(value)?.[1]
      if (language) props['className'] = language
    } else if (name === 'align') {
      if (/^(?:left|center|right)$/i.test(value)) props['style'] = { textAlign: value.toLowerCase() }
    } else if (name === 'colspan' || name === 'rowspan') {
      props[reactNames[name]!] = Math.min(Number(value) || 1, WIDEST_CELL)
    } else props[reactNames[name] ?? name] = flags.has(name) || value
  }
  return props
}

/**
 * The parser repeats these elements in each following paragraph if they aren't closed. It does so for three equal ones at most, but
 * for any number with different attributes.
 */
const repeated = 'b|big|code|em|font|i|nobr|s|small|strike|strong|tt|u'
const repeatedTag = new RegExp(`^(?:${repeated})$`)
const repeatedWithAttributes = new RegExp(`<(${repeated})[\\s/][^>]*>`, 'gi')
const MOST_WITH_ATTRIBUTES = 50
/** How many elements the parser may add to those in a text. */
const MOST_REPEATED = 5000

function parseHtml(written: string): HTMLElement {
  let count = 0
  const html = written.replace(repeatedWithAttributes, (tag, name: string) =>
    ++count > MOST_WITH_ATTRIBUTES ? `<${name}>` : tag,
  )
  const parsed = document.implementation.createHTMLDocument()
  const elements = parsed.getElementsByTagName('*')
  const most = html.split('<').length + MOST_REPEATED
  // In small steps, because parsing all at once could already take seconds.
  for (let start = 0; start < html.length; start += 2000) {
    parsed.write(html.slice(start, start + 2000))
    if (elements.length > most) throw new Error('Too many unclosed HTML tags')
  }
  parsed.close()
  return parsed.body
}

/** Replaces the HTML pieces in a tree by elements, which include the nodes between a start tag and its end tag. */
export function resolveHtml(nodes: readonly TreeNode[]): TreeNode[] {
  const marked: (TreeElement | { leaf: Leaf })[] = []
  const write = (node: TreeNode): string => {
    if (typeof node === 'string') return escapeText(node)
    if ('html' in node) return prepareHtml(node.html)
    const mark = `${MARK}="${marked.push(node) - 1}"`
    if (!isElement(node)) {
      const tag = blockLeaves.has(node.leaf.type) ? 'div' : 'span'
      return `<${tag} ${mark}></${tag}>`
    }
    const { children } = node
    // The HTML parser repeats some elements if they aren't closed, but never a `span`. `read` finds the node by its mark, not by its tag.
    const tag = repeatedTag.test(node.tag) ? 'span' : node.tag
    return voidTags.has(tag) ? `<${tag} ${mark}>` : `<${tag} ${mark}>${children.map(write).join('')}</${tag}>`
  }
  const read = (parent: Node, depth = 1): TreeNode[] =>
    Array.from(parent.childNodes).flatMap((node): TreeNode[] => {
      if (node instanceof Text) {
        const isBetween = structural.has(parent.nodeName) && node.data.trim() === ''
        // Browsers show a line break as a blank, but hide it beside U+200B. A blank is always visible, and copied as it is.
        const text = node.parentElement?.closest('pre') ? node.data : node.data.replace(/\n/g, ' ')
        return isBetween ? [] : [withoutHiddenWords(text)]
      }
      if (!(node instanceof Element)) return []
      const own = marked[Number(node.getAttribute(MARK) ?? -1)]
      const children = read(node, depth + 1)
      if (own && !isElement(own)) return [own, ...children]
      const tag = node.tagName.toLowerCase()
      if (depth > DEEPEST || (!own && reserved.has(tag))) return children
      // The quotation marks that browsers add to a `q` can't be copied.
      if (tag === 'q') return ['“', ...children, '”']
      return [own ? { ...own, children } : { tag, props: propsOf(node), children }]
    })
  // Nothing between the blocks, so that each one keeps its position and React doesn't mount it again when the first HTML
  // of a message arrives.
  const clean = DOMPurify.sanitize(parseHtml(nodes.map(write).join('')), allowed)
  return clean ? read(clean) : []
}
