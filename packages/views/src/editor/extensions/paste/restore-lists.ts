/** Word processors copy list items as paragraphs with a level and a typed bullet or number. Converts them to real lists. */
export function restoreLists(html: string): string {
  if (!html.includes('mso-list:')) return html
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  /** The lists that contain the previous item, outermost first. */
  let lists: { level: number; list: Element }[] = []
  for (const line of body.querySelectorAll('p')) {
    const level = Number(/mso-list:\s*l\d+\s+level(\d)/.exec(line.getAttribute('style') ?? '')?.[1])
    const marker = line.querySelector('[style*="mso-list:Ignore"]')
    if (!level || !marker) continue
    // Bullets can be letters of a symbol font, such as "o". Numbers that are letters have a sign after them, such as "a)".
    const tag = /\d|\w[.)]/.test(marker.textContent) ? 'ol' : 'ul'
    if (line.previousElementSibling !== lists[0]?.list) lists = []
    lists = lists.filter((one) => one.level < level || (one.level === level && one.list.matches(tag)))
    if (lists.at(-1)?.level !== level) {
      const list = document.createElement(tag)
      if (tag === 'ol') list.setAttribute('start', String(Number.parseInt(marker.textContent, 10) || 1))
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
