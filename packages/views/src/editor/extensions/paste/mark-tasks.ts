const boxOf = (item: Element) => {
  const box = item.querySelector('input[type=checkbox]')
  return box?.closest('li') === item ? box : null
}

/** Marks the lists with checkboxes that other applications copy, so that the editor reads them as tasks. */
export function markTasks(copied: HTMLElement): void {
  for (const list of copied.querySelectorAll('ul:not([data-type=taskList])')) {
    const items = [...list.children]
    if (items.length === 0 || !items.every(boxOf)) continue
    list.setAttribute('data-type', 'taskList')
    for (const item of items) {
      const content = document.createElement('div')
      item.setAttribute('data-type', 'taskItem')
      item.setAttribute('data-checked', String(boxOf(item)!.hasAttribute('checked')))
      content.append(...item.childNodes)
      item.append(content)
    }
  }
}
