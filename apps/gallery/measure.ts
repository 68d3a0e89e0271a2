/**
 * Finds visual problems on a rendered page: low contrast, cut-off text, an invisible focus, and colours that themes
 * can't change.
 */

type Colour = [red: number, green: number, blue: number, alpha: number]

const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
const known = new Map<string, Colour>()

/** Converts a CSS colour to RGBA by painting it on a canvas. */
function paint(colour: string): Colour {
  let painted = known.get(colour)
  if (!painted) {
    canvas.clearRect(0, 0, 1, 1)
    canvas.fillStyle = colour
    canvas.fillRect(0, 0, 1, 1)
    const [red = 0, green = 0, blue = 0, alpha = 0] = canvas.getImageData(0, 0, 1, 1).data
    painted = [red, green, blue, alpha / 255]
    known.set(colour, painted)
  }
  return painted
}

const over = (top: Colour, below: Colour): Colour => {
  const mix = (index: 0 | 1 | 2) => top[index] * top[3] + below[index] * (1 - top[3])
  return [mix(0), mix(1), mix(2), 1]
}

function luminance([red, green, blue]: Colour): number {
  const linear = (value: number) =>
    value / 255 <= 0.04045 ? value / 255 / 12.92 : ((value / 255 + 0.055) / 1.055) ** 2.4
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue)
}

function contrast(one: Colour, other: Colour): number {
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].toSorted((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

function upFrom(element: Element | null): Element[] {
  return element ? [element, ...upFrom(element.parentElement)] : []
}

/** Returns the background colour behind an element's content. Transparent layers are blended. */
function ground(element: Element | null): Colour {
  const layers: Colour[] = []
  for (const at of upFrom(element)) {
    const colour = paint(getComputedStyle(at).backgroundColor)
    if (colour[3] > 0) layers.push(colour)
    if (colour[3] === 1) break
  }
  return layers.reduceRight<Colour>((below, layer) => over(layer, below), [255, 255, 255, 1])
}

const opacity = (element: Element) =>
  upFrom(element).reduce((total, at) => total * Number(getComputedStyle(at).opacity), 1)

const inactive =
  '[data-disabled], :disabled, [aria-disabled=true], [aria-hidden=true]:not(svg), [aria-busy=true], .sr-only, label:has([data-disabled])'

const isShown = (element: Element) =>
  element.checkVisibility({ visibilityProperty: true, opacityProperty: true }) && !element.closest(inactive)

const edged = [
  'input',
  'textarea',
  'select-trigger',
  'input-group',
  'time-input',
  'checkbox',
  'radio-group-item',
  'switch',
  'button][data-variant=outline',
]

/** Finds elements with low contrast: text below 4.5:1 (large text 3:1), icons and control borders below 3:1. */
export function findFaint(root: Element): string[] {
  const faint = new Set<string>()
  const check = (element: Element, kind: string, colour: Colour, behind: Colour, least: number) => {
    const ratio = contrast(over(colour, behind), behind)
    const what = (element.textContent || element.getAttribute('aria-label') || element.tagName).slice(0, 30)
    if (ratio < least - 0.005) faint.add(`${kind} ${ratio.toFixed(2)} < ${least}: ${what}`)
  }
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const element = texts.currentNode.parentElement
    if (!element || !texts.currentNode.nodeValue?.trim() || !isShown(element)) continue
    const { color, fontSize } = getComputedStyle(element)
    const [red, green, blue, alpha] = paint(color)
    const colour: Colour = [red, green, blue, alpha * opacity(element)]
    check(element, 'text', colour, ground(element), Number.parseFloat(fontSize) >= 24 ? 3 : 4.5)
  }
  for (const icon of root.querySelectorAll('svg.lucide'))
    if (isShown(icon) && opacity(icon) === 1) check(icon, 'icon', paint(getComputedStyle(icon).color), ground(icon), 3)
  for (const control of root.querySelectorAll(edged.map((slot) => `[data-slot=${slot}]`).join())) {
    if (!isShown(control)) continue
    const { borderTopWidth, borderTopColor, backgroundColor } = getComputedStyle(control)
    const edge = paint(borderTopColor)
    if (borderTopWidth === '0px') continue
    check(control, 'edge', edge[3] > 0 ? edge : paint(backgroundColor), ground(control.parentElement), 3)
  }
  return [...faint]
}

/** Finds text that extends beyond its container, unless the container scrolls or truncates it with an ellipsis. */
export function findCut(root: Element): string[] {
  const cut: string[] = []
  const range = document.createRange()
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode
    if (!/[\p{L}\p{N}]/u.test(text.nodeValue ?? '') || !text.parentElement?.checkVisibility()) continue
    // Formulas position their symbols manually. Inert elements may wait outside of the visible area, such as the next
    // slide of a carousel.
    if (text.parentElement.closest('.katex, .shimmer-window, .sr-only, [inert]')) continue
    range.selectNodeContents(text)
    const { left, right } = range.getBoundingClientRect()
    for (const box of upFrom(text.parentElement)) {
      const { textOverflow, overflowX, position, display } = getComputedStyle(box)
      if (textOverflow === 'ellipsis' || overflowX === 'auto' || box === root) break
      const edges = box.getBoundingClientRect()
      if (edges.width <= 2) break // only for screen readers
      if (display !== 'inline' && display !== 'contents' && (right > edges.right + 1.5 || left < edges.left - 1.5)) {
        cut.push(`${text.nodeValue} in ${box.outerHTML.slice(0, 160)}`)
        break
      }
      // Stop here, because a positioned element may extend beyond its ancestors.
      if (position === 'absolute' || position === 'fixed') break
    }
  }
  return cut
}

/** Whether users can see that this element has the focus. Most elements show it with an outline. */
export function focusIsVisible(element: Element): boolean {
  // Text editors have no outline. Their caret shows the focus.
  if (element.matches('[contenteditable=true]')) return paint(getComputedStyle(element).caretColor)[3] > 0
  // A focused separator becomes thicker, or shows the line of its handle.
  if (element.role === 'separator')
    return (
      Number.parseFloat(getComputedStyle(element, '::after').width) >= 2 ||
      [...element.children].some((line) => paint(getComputedStyle(line).backgroundColor)[3] === 1)
    )
  // The outline may be on a parent: an input group shows it for its field, and a styled control for its hidden native
  // one.
  return upFrom(element)
    .slice(0, 4)
    .some((at) => {
      const { outlineStyle, outlineWidth } = getComputedStyle(at)
      return outlineStyle !== 'none' && Number.parseFloat(outlineWidth) >= 2
    })
}

const PROBE = 'rgb(255, 0, 255)'
const painted = ['color', 'backgroundColor', 'backgroundImage', 'boxShadow', 'fill', 'stroke'] as const
const sides = ['Top', 'Right', 'Bottom', 'Left'] as const
const colourIn = /(?:oklab|oklch|color|rgba?|hsla?|lab|lch)\([^()]*\)/g

/** Sets every CSS variable that holds a colour or shadow to the colour `PROBE`. Returns a function that undoes this. */
function floodVariables(): () => void {
  const names = new Set<string>()
  const read = (rules: CSSRuleList) => {
    for (const rule of rules) {
      if (rule instanceof CSSStyleRule && /:root|\.theme-/.test(rule.selectorText))
        for (const name of rule.style) if (name.startsWith('--')) names.add(name)
      if (rule instanceof CSSGroupingRule) read(rule.cssRules)
    }
  }
  for (const sheet of document.styleSheets) read(sheet.cssRules)
  const values = getComputedStyle(document.documentElement)
  const flood = [...names].flatMap((name) => {
    const value = values.getPropertyValue(name).trim()
    if (CSS.supports('color', value)) return `${name}: ${PROBE} !important;`
    return value !== 'none' && CSS.supports('box-shadow', value) ? `${name}: 0 0 0 1px ${PROBE} !important;` : []
  })
  const style = document.createElement('style')
  style.textContent = `:root, .theme-light, .theme-dark, [data-qv] { ${flood.join(' ')} }
    *, ::before, ::after { transition: none !important; animation: none !important; }`
  document.head.append(style)
  return () => style.remove()
}

/**
 * Finds colours that don't come from a CSS variable, so that no theme could change them. Ignores colours that users
 * have picked.
 */
export function findHandWrittenColours(root: Element): string[] {
  const dry = floodVariables()
  const found = new Set<string>()
  const check = (element: Element, property: string, value: string) => {
    for (const colour of value.match(colourIn) ?? []) {
      const [red, green, blue, alpha] = paint(colour)
      // The channels of an almost transparent colour are too imprecise to recognise `PROBE`.
      if (alpha < 0.04 || (red > 240 && green < 15 && blue > 240)) continue
      const { dataset, tagName } = element as HTMLElement
      found.add(`${property} ${colour} on ${dataset['slot'] ?? tagName} "${element.getAttribute('class') ?? ''}"`)
    }
  }
  for (const element of root.querySelectorAll('*')) {
    if (!element.checkVisibility() || element.closest('[data-color], [data-palette], img, iframe')) continue
    for (const part of ['', '::before', '::after']) {
      const style = getComputedStyle(element, part)
      if (part && style.content === 'none') continue
      for (const property of painted) {
        const isDrawn = (property !== 'fill' && property !== 'stroke') || element instanceof SVGGeometryElement
        if (isDrawn) check(element, property, style[property])
      }
      for (const side of sides)
        if (style[`border${side}Style`] !== 'none' && style[`border${side}Width`] !== '0px')
          check(element, 'border', style[`border${side}Color`])
      if (style.outlineStyle !== 'none') check(element, 'outline', style.outlineColor)
    }
  }
  dry()
  return [...found]
}
