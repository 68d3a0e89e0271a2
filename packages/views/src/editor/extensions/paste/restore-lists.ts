const romanLetters = 'm cm d cd c xc l xl x ix v iv i'.split(' ')
const romanValues = [1000, 900, 500, 400, 100, 90, 50, 40, 10, 9, 5, 4, 1]

/** Returns an empty string for numbers above 3999, because browsers show them as digits. */
function toRoman(number: number): string {
  const index = number > 3999 ? -1 : romanValues.findIndex((value) => value <= number)
  return index < 0 ? '' : romanLetters[index]! + toRoman(number - romanValues[index]!)
}

const toLetters = (number: number): string =>
  number > 0 ? toLetters(Math.floor((number - 1) / 26)) + String.fromCharCode(97 + ((number - 1) % 26)) : ''

/** Returns the letters that number an item, as in `<ol type="a">`, or an empty string if it has digits. */
function letteredNumber(item: HTMLLIElement, list: HTMLOListElement, number: number): string {
  const style = item.style.listStyleType || list.style.listStyleType || list.type
  const isRoman = /^i$|-roman$/i.test(style)
  if (!isRoman && !/^a$|-(?:alpha|latin)$/i.test(style)) return ''
  const letters = isRoman ? toRoman(number) : toLetters(number)
  return /^(?:[AI]$|upper)/.test(style) ? letters.toUpperCase() : letters
}

/** Replaces items that are numbered with letters by paragraphs that begin with these letters. */
function writeLetters(list: HTMLOListElement): void {
  // Some applications put a nested list beside its item.
  if (list.previousElementSibling?.matches('li')) list.previousElementSibling.append(list)
  let number = list.start
  for (const item of list.querySelectorAll<HTMLLIElement>(':scope > li')) {
    number = item.value || number
    const letters = letteredNumber(item, list, number++)
    if (!letters) return
    const line = document.createElement('div')
    line.append(...item.childNodes)
    const text = line.querySelector(':scope > :is(p, div, h1, h2, h3, h4, h5, h6):first-child') ?? line
    text.prepend(`${letters}. `)
    item.replaceWith(line)
  }
  list.replaceWith(...list.childNodes)
}

/**
 * Word processors copy list items as paragraphs with a level and a typed bullet or number. Converts them to real lists.
 * Numbers that a list can't show, such as "2.1", "(c)" and "iv.", become text, because other clauses can refer to them.
 */
export function restoreLists(copied: HTMLElement): void {
  copied.querySelectorAll('ol').forEach(writeLetters)
  /** The lists that contain the previous item, outermost first. */
  let lists: { level: number; list: Element }[] = []
  for (const line of copied.querySelectorAll('p')) {
    const level = Number(/mso-list:\s*l\d+\s+level(\d)/.exec(line.getAttribute('style') ?? '')?.[1])
    const marker = line.querySelector('[style*="mso-list:Ignore"]')
    if (!level || !marker) continue
    const sign = marker.textContent.trim()
    const number = /^(\d+)[.)]$/.exec(sign)?.[1]
    if (line.previousElementSibling !== lists[0]?.list) lists = []
    // Bullets can be letters of a symbol font, such as "o". Numbers that are letters have a sign after them, such as "a)".
    if (!number && /\d|\w[.)]/.test(sign)) {
      marker.replaceWith(`${sign} `)
      lists = lists.filter((one) => one.level < level)
      lists.at(-1)?.list.lastElementChild!.append(line)
      continue
    }
    const tag = number ? 'ol' : 'ul'
    lists = lists.filter((one) => one.level < level || (one.level === level && one.list.matches(tag)))
    if (lists.at(-1)?.level !== level) {
      const list = document.createElement(tag)
      if (number) list.setAttribute('start', number)
      const parent = lists.at(-1)?.list.lastElementChild
      if (parent) parent.append(list)
      else line.before(list)
      lists.push({ level, list })
    }
    marker.remove()
    const item = document.createElement('li')
    lists.at(-1)!.list.append(item)
    item.append(line)
  }
}
