import { locateReplyAnnotation, type ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'

/** The attribute of elements whose text can be annotated, with the id of the comment or message. */
export const COMMENT_CONTENT = 'data-comment-content'
/** The attribute of their container, with the key of the draft that stores the annotations. */
export const ANNOTATION_THREAD = 'data-annotation-thread'

interface IndexedNode {
  node: Text
  /** The offsets of the node in the visible text. `end` is exclusive. */
  start: number
  end: number
}

export interface VisibleTextIndex {
  text: string
  nodes: IndexedNode[]
}

/**
 * Elements that the renderer adds to a text: controls, hidden copies, and name labels of other people's carets. Stored offsets depend on
 * this list and on `BLOCKS`.
 */
const EXCLUDED =
  'button, input, select, textarea, svg, style, script, iframe, .select-none, .katex-mathml, .sr-only, .collaborator-caret'
const BLOCKS = new Set(
  'ADDRESS ARTICLE ASIDE BLOCKQUOTE DD DETAILS DIV DL DT FIGCAPTION FIGURE FOOTER H1 H2 H3 H4 H5 H6 HEADER HR LI OL P PRE SECTION SUMMARY TABLE TBODY TD TFOOT TH THEAD TR UL'.split(
    ' ',
  ),
)

/** The visible text of an element, with the offsets of its text nodes. */
export function indexCommentText(root: Element, editable = false): VisibleTextIndex {
  const nodes: IndexedNode[] = []
  let text = ''
  const breakBlock = () => {
    if (text !== '' && !text.endsWith('\n')) text += '\n'
  }
  const visit = (parent: Node) => {
    for (const child of parent.childNodes) {
      if (child instanceof Text) {
        nodes.push({ node: child, start: text.length, end: text.length + child.data.length })
        text += child.data
      } else if (child instanceof Element) {
        if (child.matches(EXCLUDED) || (!editable && child.getAttribute('contenteditable') === 'true')) continue
        if (child.tagName === 'BR') {
          text += '\n'
          continue
        }
        const isBlock = BLOCKS.has(child.tagName)
        if (isBlock) breakBlock()
        visit(child)
        if (isBlock) breakBlock()
      }
    }
  }
  visit(root)
  return { text, nodes }
}

const CONTEXT_LENGTH = 32

/** A selected passage, with its range in the current document. */
export interface CapturedSelection extends Pick<
  ReplyAnnotation,
  'sourceCommentId' | 'quote' | 'start' | 'prefix' | 'suffix'
> {
  range: Range
  element: HTMLElement
}

const contentOf = (node: Node): HTMLElement | null =>
  (node instanceof Element ? node : node.parentElement)?.closest<HTMLElement>(`[${COMMENT_CONTENT}]`) ?? null

/** A triple click on the last paragraph extends the selection to the start of the next element. Ends such a range with the text. */
function endWithin(range: Range, element: Element): boolean {
  const rest = range.cloneRange()
  rest.setStartAfter(element)
  if (rest.toString().trim() !== '') return false
  range.setEnd(element, element.childNodes.length)
  return true
}

/** Undefined unless the selection lies within one annotatable element of the container. */
export function captureCommentSelection(
  card: Element,
  selection: Selection | null,
  editable = false,
): CapturedSelection | undefined {
  if (!selection || selection.rangeCount !== 1 || selection.isCollapsed) return undefined
  const range = selection.getRangeAt(0).cloneRange()
  const element = contentOf(range.startContainer)
  if (!element || !card.contains(element) || element.closest(`[${ANNOTATION_THREAD}]`) !== card) return undefined
  if (contentOf(range.endContainer) !== element && !endWithin(range, element)) return undefined

  const { text, nodes } = indexCommentText(element, editable)
  // Filters out nodes that the selection touches without selecting any text.
  const selected = nodes
    .filter(({ node }) => range.intersectsNode(node))
    .map(({ node, start, end }) => ({
      start: start + (range.startContainer === node ? range.startOffset : 0),
      end: range.endContainer === node ? start + range.endOffset : end,
    }))
    .filter(({ start, end }) => start < end)
  const [start, end] = [selected[0]?.start ?? 0, selected.at(-1)?.end ?? 0]
  const quote = text.slice(start, end)
  if (quote.trim() === '') return undefined
  return {
    sourceCommentId: element.getAttribute(COMMENT_CONTENT) ?? '',
    quote,
    start,
    prefix: text.slice(Math.max(0, start - CONTEXT_LENGTH), start),
    suffix: text.slice(end, end + CONTEXT_LENGTH),
    range,
    element,
  }
}

/** Returns the DOM range between two offsets in the visible text, or undefined if the text doesn't contain them. */
export function rangeOfText(nodes: readonly IndexedNode[], start: number, end: number): Range | undefined {
  const first = nodes.find((one) => one.start <= start && start < one.end)
  const last = nodes.find((one) => one.start < end && end <= one.end)
  if (!first || !last) return undefined
  const range = document.createRange()
  range.setStart(first.node, start - first.start)
  range.setEnd(last.node, end - last.start)
  return range
}

/** Finds an annotated passage again. Undefined if the passage has changed, or occurs more than once. */
export function annotationRange(
  root: Element,
  annotation: Pick<ReplyAnnotation, 'quote' | 'prefix' | 'suffix'>,
  editable = false,
): Range | undefined {
  const { text, nodes } = indexCommentText(root, editable)
  const start = locateReplyAnnotation(text, annotation)
  if (start === undefined) return undefined
  return rangeOfText(nodes, start, start + annotation.quote.length)
}
