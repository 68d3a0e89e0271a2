import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useId, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { ObjectSectionCard } from '../layout/object-page/object-section.tsx'

interface ClampedCardProps {
  /** A class with the maximum height of the collapsed text. */
  collapsedClass: string
  children: ReactNode
}

/** A card that collapses a long text until the user expands it. */
export function ClampedCard({ collapsedClass, children }: ClampedCardProps) {
  const { t } = useT('common')
  const frameId = useId()
  const frame = useRef<HTMLDivElement>(null)
  const [isExpanded, setExpanded] = useState(false)
  const [isClamped, setClamped] = useState(false)

  useLayoutEffect(() => {
    const element = frame.current
    const inner = element?.firstElementChild
    // An expanded text always fits, so only the collapsed one can be measured.
    if (isExpanded || !element || !inner) return undefined
    const measure = () => setClamped(element.scrollHeight > element.clientHeight + 1)
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    sizes.observe(inner)
    return () => sizes.disconnect()
  }, [isExpanded])

  return (
    <>
      <ObjectSectionCard>
        <div
          ref={frame}
          id={frameId}
          className={cn(
            !isExpanded && ['overflow-hidden', collapsedClass],
            !isExpanded && isClamped && 'mask-b-from-[calc(100%-3rem)]',
          )}
        >
          <div className="px-4 py-3">{children}</div>
        </div>
      </ObjectSectionCard>
      {(isClamped || isExpanded) && (
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isExpanded}
          aria-controls={frameId}
          className="mt-1 -ml-[9px]"
          onClick={() => setExpanded(!isExpanded)}
        >
          {isExpanded ? t(($) => $.expandable_description.collapse) : t(($) => $.expandable_description.expand)}
        </Button>
      )}
    </>
  )
}
