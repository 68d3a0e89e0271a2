import { memo } from 'react'
import { ClampedCard } from '../../rich-content/clamped-card.tsx'
import { SkillText } from './skill-text.tsx'

/** Renders the start of SKILL.md as Markdown. Memoised, because the page around it rerenders on every keystroke. */
export const SkillContentPreview = memo(function SkillContentPreview({ content }: { content: string }) {
  return (
    <ClampedCard collapsedClass="max-h-80">
      <SkillText content={content} />
    </ClampedCard>
  )
})
