/**
 * Word processors copy list items as paragraphs with a level and a typed bullet or number. Converts them to real lists.
 * Numbers that a list can't show, such as "2.1" and "(c)", stay as text, because other clauses can refer to them.
 */
export function restoreLists(html: string): string {
  if (!html.includes('mso-list:')) return html
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  /** The lists that contain the previous item, outermost first. */
  let lists: { level: number; list: Element }[] = []
  for (const line of body.querySelectorAll('p')) {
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
  return body.innerHTML
}
