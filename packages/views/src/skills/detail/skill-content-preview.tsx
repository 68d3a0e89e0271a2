import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { bodyOfMarkdown } from '@quorvel/core/skills/archive/frontmatter.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { memo, useId, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { ObjectSectionCard } from '../../layout/object-page/object-section.tsx'
import { RichContent } from '../../rich-content/rich-content.tsx'

/** SKILL.md as it reads, cut when it is long. Memoised, because every key in a field of the page renders around it. */
export const SkillContentPreview = memo(function SkillContentPreview({ content }: { content: string }) {
  const { t } = useT('skills')
  const { t: ofCommon } = useT('common')
  const frameId = useId()
  const frame = useRef<HTMLDivElement>(null)
  const [isExpanded, setExpanded] = useState(false)
  const [isClamped, setClamped] = useState(false)
  const body = useMemo(() => bodyOfMarkdown(content), [content])

  useLayoutEffect(() => {
    const element = frame.current
    const inner = element?.firstElementChild
    // An expanded text fits its frame, which says nothing about the collapsed one.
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
            !isExpanded && 'max-h-80 overflow-hidden',
            !isExpanded && isClamped && 'mask-b-from-[calc(100%-3rem)]',
          )}
        >
          <div className="px-4 py-3">
            {body.trim() === '' ? (
              <p className="text-muted-foreground">{t(($) => $.file_viewer.no_content)}</p>
            ) : (
              <RichContent content={body} density="document" />
            )}
          </div>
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
          {isExpanded
            ? ofCommon(($) => $.expandable_description.collapse)
            : ofCommon(($) => $.expandable_description.expand)}
        </Button>
      )}
    </>
  )
})
