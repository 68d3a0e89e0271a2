import { clamp } from '@quorvel/core/lib/clamp.ts'
import { readMarked } from '../frame-messages.ts'

const HTML_BLOCK_MAX_CONTENT_PX = 20_000
const MAX_ERROR_LENGTH = 2000
/** Marks the messages between a block and its frame. The value is always 1. */
const HTML_BLOCK_KEY = '__quorvelHtmlBlock'

export const MEASURE_HTML_BLOCK = { [HTML_BLOCK_KEY]: 1, type: 'measure' }

export type HtmlBlockMessage = { type: 'height'; height: number } | { type: 'error'; message: string; line: number }

/** Validates a message and limits its values, because the author of the block controls what the frame sends. */
export function readHtmlBlockMessage(data: unknown): HtmlBlockMessage | undefined {
  const { type, height, message, line } = readMarked(data, HTML_BLOCK_KEY, 1) ?? {}
  if (type === 'height' && Number.isFinite(height))
    return { type, height: clamp(Math.ceil(height as number), 0, HTML_BLOCK_MAX_CONTENT_PX) }
  if (type !== 'error') return undefined
  return {
    type,
    message: typeof message === 'string' ? message.slice(0, MAX_ERROR_LENGTH) : '',
    line: Number.isFinite(line) ? Math.max(0, Math.floor(line as number)) : 0,
  }
}

/** The first line of a script in a block's HTML, starting at 1, and the length of its text. */
type InlineScript = [line: number, length: number]

export const inlineScripts = (html: string): InlineScript[] =>
  [...html.replaceAll('\r\n', '\n').matchAll(/<script\b[^>]*>([^]*?)<\/script/gi)].map(
    ({ 0: tag, 1: text, index, input }) => [input.slice(0, index + tag.indexOf('>')).split('\n').length, text!.length],
  )

/** Runs inside the frame before any of the author's scripts. */
export function reportToPage(scripts: InlineScript[]): void {
  const send = (message: object) => reportToApplication({ __quorvelHtmlBlock: 1, ...message })

  // A block that scrolls to its own parts must not scroll the text around it as well.
  type Scroll = (where?: boolean | object) => void
  const elements = Element.prototype as { scrollIntoView: Scroll; scrollIntoViewIfNeeded?: Scroll }
  const { scrollIntoView } = elements
  elements.scrollIntoView = function (where) {
    const options = typeof where === 'object' ? where : { block: where === false ? 'end' : 'start' }
    scrollIntoView.call(this, { ...options, container: 'nearest' })
  }
  elements.scrollIntoViewIfNeeded = function () {
    this.scrollIntoView({ block: 'nearest' })
  }

  /** How much higher a scrolling document was than its estimated height, for example because of margins. */
  let beyondEstimate = 0

  function estimatedHeight({ body, documentElement: root, compatMode }: Document): number {
    if (compatMode === 'CSS1Compat') return root.getBoundingClientRect().height
    // Without a doctype, the body always fills the frame. So the height of its content is needed to notice that the frame is
    // too high.
    const content = document.createRange()
    content.selectNodeContents(body)
    const { paddingBottom, borderBottomWidth, marginBottom } = getComputedStyle(body)
    const { bottom } = content.getBoundingClientRect()
    const last = [...body.children].findLast((element) => element.getClientRects().length > 0)
    const below = Math.max(
      Number.parseFloat(marginBottom),
      last ? Number.parseFloat(getComputedStyle(last).marginBottom) : 0,
    )
    return bottom + scrollY + Number.parseFloat(paddingBottom) + Number.parseFloat(borderBottomWidth) + below
  }

  /** The last time that the page was higher than its frame. */
  let growth: { frame: number; excess: number; asked: number } | undefined
  /**
   * Set for a page that is always higher than its frame by `excess`, for example because of `min-height: 100vh` and a
   * margin. It would grow forever, so it keeps this height until `excess` changes.
   */
  let endless: { height: number; excess: number } | undefined

  /** Returns the height for an endless page, or undefined for others. */
  function endlessHeight(excess: number): number | undefined {
    if (growth && innerHeight === growth.asked && excess === growth.excess)
      // A page that is much higher than its frame fills the frame with its first part, which needs some room.
      endless = { height: Math.max(growth.frame, excess > 100 ? 400 : 0), excess }
    else if (endless && innerHeight === endless.height && excess !== endless.excess) endless = undefined
    return endless?.height
  }

  function contentHeight(): number {
    const { body, scrollingElement } = document
    if (!body || !scrollingElement) return 0
    const { scrollHeight, clientHeight } = scrollingElement
    const scrollBar = innerHeight - clientHeight
    const excess = scrollHeight - clientHeight
    const fixed = endlessHeight(excess)
    if (fixed !== undefined) return fixed
    const estimate = estimatedHeight(document)
    if (excess > 0) {
      beyondEstimate = Math.max(0, scrollHeight - estimate)
      growth = { frame: innerHeight, excess, asked: scrollHeight + scrollBar }
      return growth.asked
    }
    growth = undefined
    // Without the remembered difference, a frame that fits would become too low again.
    return Math.min(estimate + beyondEstimate, clientHeight) + scrollBar
  }

  let sent = -1
  const report = (height = contentHeight()) => {
    sent = height
    send({ type: 'height', height })
  }
  let isWaiting = false
  const reportChange = () => {
    if (isWaiting) return
    isWaiting = true
    requestAnimationFrame(() => {
      isWaiting = false
      const height = contentHeight()
      if (height !== sent) report(height)
    })
  }

  addEventListener('error', ({ message, lineno, error }) => {
    // Browsers report this as an error when a page resizes something while it observes sizes. It is harmless, and common
    // in charts that follow the width of their page.
    if (!error && message.startsWith('ResizeObserver loop')) return
    // The line numbers in errors are relative to the script, because the document was created with `document.write`.
    const script = document.currentScript
    const [line, length] = scripts[[...document.scripts].indexOf(script as HTMLScriptElement) - 1] ?? []
    const isKnown = line !== undefined && lineno > 0 && script?.textContent.length === length
    send({ type: 'error', message: message.slice(0, 2000), line: isKnown ? line + lineno - 1 : 0 })
  })
  addEventListener('message', ({ source, data }) => {
    if (source === parent && data?.['__quorvelHtmlBlock'] === 1 && data.type === 'measure') report()
  })
  addEventListener('load', () => report())
  addEventListener('resize', reportChange)
  document.addEventListener('DOMContentLoaded', () => {
    const sizes = new ResizeObserver(reportChange)
    sizes.observe(document.documentElement)
    sizes.observe(document.body)
    new MutationObserver(reportChange).observe(document, {
      attributes: true,
      characterData: true,
      childList: true,
      subtree: true,
    })
    // Images, `<details>` and animations can change the height without a DOM mutation.
    for (const type of ['load', 'toggle', 'transitionend', 'animationend'])
      document.addEventListener(type, reportChange, true)
    report()
  })
}
