import { useT } from '@quorvel/core/lib/use-t.ts'
import { memo, type RefObject } from 'react'
import type { OutlineHeading } from './read-outline.ts'
import { useActiveHeading, useDocOutline } from './use-doc-outline.ts'

const INDENT = 12

interface DocOutlineProps {
  headings: readonly OutlineHeading[]
  scrollRef: RefObject<HTMLElement | null>
  onSelect: (heading: OutlineHeading) => void
}

/**
 * The list of a document's headings. It tracks the current heading itself, so that scrolling doesn't rerender the page.
 */
export function DocOutline({ headings, scrollRef, onSelect }: DocOutlineProps) {
  const { t } = useT('docs')
  const active = useActiveHeading(headings, scrollRef)
  const shallowest = Math.min(...headings.map(({ level }) => level))
  return (
    <nav aria-label={t(($) => $.outline)} className="sticky top-10 max-h-[70vh] overflow-y-auto">
      <ul className="flex flex-col border-l border-border">
        {headings.map((heading, index) => (
          // The index is used, because neither the text nor the element is a stable key: texts can repeat, and editing
          // replaces elements.
          <li key={index}>
            <button
              type="button"
              aria-current={index === active ? 'location' : undefined}
              style={{ paddingInlineStart: INDENT * (1 + heading.level - shallowest) }}
              className="-ml-px block w-full truncate border-l-2 border-transparent py-1 pr-2 text-left text-caption text-muted-foreground focus-inset transition-colors hover:text-foreground aria-[current]:border-foreground aria-[current]:text-foreground"
              onClick={() => onSelect(heading)}
            >
              {heading.text}
            </button>
          </li>
        ))}
      </ul>
    </nav>
  )
}

interface OutlineOfBodyProps {
  rootRef: RefObject<HTMLElement | null>
  scrollRef: RefObject<HTMLElement | null>
  bodyKey: string
}

/**
 * The outline of the text inside `rootRef`. It reads the headings itself, so that editing one doesn't rerender the
 * page.
 */
export const OutlineOfBody = memo(function OutlineOfBody({ rootRef, scrollRef, bodyKey }: OutlineOfBodyProps) {
  const { headings, scrollTo } = useDocOutline(rootRef, scrollRef, bodyKey)
  return headings.length > 0 && <DocOutline headings={headings} scrollRef={scrollRef} onSelect={scrollTo} />
})
