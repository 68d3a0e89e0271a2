const boxOf = (item: Element) => {
  const box = item.querySelector('input[type=checkbox]')
  return box?.closest('li') === item ? box : null
}

/** Marks the lists with checkboxes that other applications copy, so that the editor reads them as tasks. */
export function markTasks(html: string): string {
  if (!/type=["']?checkbox/i.test(html) || html.includes('data-type="taskItem"')) return html
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const list of body.querySelectorAll('ul')) {
    const items = [...list.children]
    if (!items.every(boxOf)) continue
    list.dataset['type'] = 'taskList'
    for (const item of items) {
      const content = document.createElement('div')
      item.setAttribute('data-type', 'taskItem')
      item.setAttribute('data-checked', String(boxOf(item)!.hasAttribute('checked')))
      content.append(...item.childNodes)
      item.append(content)
    }
  }
  return body.innerHTML
}
