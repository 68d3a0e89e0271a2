import { memo, type ComponentProps } from 'react'
import { ClampedCard } from '../../rich-content/clamped-card.tsx'
import { SkillText } from './skill-text.tsx'

/** Renders the start of SKILL.md as Markdown. Memoised, because the page around it rerenders on every keystroke. */
export const SkillContentPreview = memo(function SkillContentPreview(skill: ComponentProps<typeof SkillText>) {
  return (
    <ClampedCard collapsedClass="max-h-80">
      <SkillText {...skill} />
    </ClampedCard>
  )
})
