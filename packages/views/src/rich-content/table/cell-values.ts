/**
 * Parses a number with optional sign, thousands separators, and percent or currency sign. Returns undefined for
 * any other text.
 */
export function toNumber(text: string): number | undefined {
  const match = /^([+-]?)\s*[$€£¥]?\s*(\d{1,3}(?:,\d{3})+|\d+)?(\.\d+)?(e[+-]?\d+)?\s*[%€]?$/i.exec(text.trim())
  if (!match || (match[2] === undefined && match[3] === undefined)) return undefined
  const [, sign = '', whole = '0', fraction = '', exponent = ''] = match
  return Number(sign + whole.replaceAll(',', '') + fraction + exponent)
}

/** Whether all texts of a column are numbers. False if the column is empty. */
export function isNumeric(texts: readonly string[]): boolean {
  const filled = texts.filter((text) => text.trim() !== '')
  return filled.length > 0 && filled.every((text) => toNumber(text) !== undefined)
}

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })

/** The value by which a cell is sorted. Computed once per cell, because sorting compares it many times. */
export type SortKey = number | string
export const sortKeyOf = (text: string): SortKey => toNumber(text) ?? text

/** Sorts numbers by value, before all texts. */
export function compareSortKeys(one: SortKey, other: SortKey): number {
  if (typeof one === 'number') return typeof other === 'number' ? one - other : -1
  return typeof other === 'number' ? 1 : collator.compare(one, other)
}

let context: CanvasRenderingContext2D | null | undefined
let contextFont = ''

/** Returns the width of a text in the page's font. */
export function textWidth(text: string, fontPx: number): number {
  context ??= document.createElement('canvas').getContext('2d')
  if (!context) return text.length * fontPx * 0.6
  const font = `${fontPx}px ${getComputedStyle(document.body).fontFamily}`
  if (font !== contextFont) {
    context.font = font
    contextFont = font
  }
  return context.measureText(text).width
}
