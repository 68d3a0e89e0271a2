import { useT } from '@quorvel/core/lib/use-t.ts'
import { bodyOfMarkdown } from '@quorvel/core/skills/archive/frontmatter.ts'
import { memo, useMemo } from 'react'
import { ClampedCard } from '../../rich-content/clamped-card.tsx'
import { RichContent } from '../../rich-content/rich-content.tsx'

/** Renders the start of SKILL.md as Markdown. Memoised, because the page around it rerenders on every keystroke. */
export const SkillContentPreview = memo(function SkillContentPreview({ content }: { content: string }) {
  const { t } = useT('skills')
  const body = useMemo(() => bodyOfMarkdown(content), [content])
  return (
    <ClampedCard collapsedClass="max-h-80">
      {body.trim() === '' ? (
        <p className="text-muted-foreground">{t(($) => $.file_viewer.no_content)}</p>
      ) : (
        <RichContent content={body} density="document" showsHidden />
      )}
    </ClampedCard>
  )
})
