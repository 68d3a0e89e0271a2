/** Returns the ancestors that clip their content, nearest first. */
export function scrollContainersOf(element: Element): Element[] {
  const containers: Element[] = []
  for (let parent = element.parentElement; parent && parent !== document.body; parent = parent.parentElement)
    if (getComputedStyle(parent).overflow !== 'visible') containers.push(parent)
  return containers
}
