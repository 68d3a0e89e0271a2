/** Ranges that are marked in the page without changing it. All open find bars share these two. */
const NAMES = { all: 'issue-find', active: 'issue-find-active' } as const

const isSupported = () => typeof Highlight !== 'undefined' && typeof CSS !== 'undefined' && 'highlights' in CSS

function sharedHighlight(kind: keyof typeof NAMES): Highlight {
  const held = CSS.highlights.get(NAMES[kind])
  if (held) return held
  const highlight = new Highlight()
  highlight.priority = kind === 'active' ? 1 : 0
  CSS.highlights.set(NAMES[kind], highlight)
  return highlight
}

/** One find bar's part of a highlight: what it paints next takes the place of what it painted before. */
export function createPainter(kind: keyof typeof NAMES): (ranges: readonly AbstractRange[]) => void {
  let painted: readonly AbstractRange[] = []
  return (ranges) => {
    if (!isSupported()) return
    const highlight = sharedHighlight(kind)
    for (const range of painted) highlight.delete(range)
    for (const range of ranges) highlight.add(range)
    painted = ranges
  }
}
