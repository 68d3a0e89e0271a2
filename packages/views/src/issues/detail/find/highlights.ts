/** Names of the two CSS highlights, which all open find bars share. */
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

/** Paints one find bar's share of a highlight. Each call replaces the ranges of the previous one. */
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
