import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import type { ReactNode, SyntheticEvent } from 'react'
import { openExternal } from '../../platform/open-external.ts'

interface NestedChipLinkProps {
  href: string
  title: string
  className?: string
  children: ReactNode
}

/** A link inside a card or row that is itself a link. HTML doesn't allow nested `a` elements, so it is a span. */
export function NestedChipLink({ href, title, className, children }: NestedChipLinkProps) {
  const open = (event: SyntheticEvent) => {
    event.preventDefault()
    event.stopPropagation()
    openExternal(href)
  }
  return (
    <span
      role="link"
      tabIndex={0}
      title={title}
      className={className}
      data-no-drag=""
      onMouseDown={stopPropagation}
      onPointerDown={stopPropagation}
      onClick={open}
      onAuxClick={(event) => {
        if (event.button === 1) open(event)
      }}
      onKeyDown={(event) => {
        if (event.key === 'Enter') open(event)
      }}
    >
      {children}
    </span>
  )
}
