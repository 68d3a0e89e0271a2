/*
 * Renders one question as a heading with a labelled group of answer cards, for a single choice or
 * several. It keeps no selection: a click reports the slug through onAnswer, and the cards change
 * once the caller passes new selectedSlugs.
 */
import type { LucideIcon } from 'lucide-react'
import { useId } from 'react'
import { IconOptionCard, IconOtherOptionCard } from './option-cards.tsx'

export interface QuestionOption {
  /**
   * Identifies the answer in selectedSlugs and onAnswer and is the React key too, so it must be
   * unique within a question.
   */
  slug: string
  icon: LucideIcon
  label: string
  /** Whether this is the "Other" answer, which opens a text field when it is selected. */
  isOther?: boolean
}

interface QuestionGroupProps {
  question: string
  options: readonly QuestionOption[]
  selectedSlugs: readonly string[]
  /**
   * There is one text for the whole question, so at most one option should be marked isOther.
   */
  otherValue: string
  onOtherChange: (text: string) => void
  otherPlaceholder: string
  /** The caller decides whether this selects, deselects or replaces an answer. */
  onAnswer: (slug: string) => void
  onConfirm: () => void
  multiSelect?: boolean
}

export function QuestionGroup({
  question,
  options,
  selectedSlugs,
  otherValue,
  onOtherChange,
  otherPlaceholder,
  onAnswer,
  onConfirm,
  multiSelect = false,
}: QuestionGroupProps) {
  // Unique per instance, so that several questions on a page are each labelled by their own
  // heading.
  const heading = useId()
  return (
    <section className="flex flex-col gap-3">
      <h2 id={heading} className="text-title-sm">
        {question}
      </h2>
      <div role={multiSelect ? 'group' : 'radiogroup'} aria-labelledby={heading} className="flex flex-wrap gap-2">
        {options.map(({ slug, icon, label, isOther }) => {
          // Without as const, mode would widen to string and no longer fit the card's props.
          const option = {
            icon,
            label,
            selected: selectedSlugs.includes(slug),
            onSelect: () => onAnswer(slug),
            mode: multiSelect ? 'checkbox' : 'radio',
          } as const
          return isOther ? (
            <IconOtherOptionCard
              key={slug}
              {...option}
              otherValue={otherValue}
              onOtherChange={onOtherChange}
              onConfirm={onConfirm}
              placeholder={otherPlaceholder}
            />
          ) : (
            <IconOptionCard key={slug} {...option} />
          )
        })}
      </div>
    </section>
  )
}
