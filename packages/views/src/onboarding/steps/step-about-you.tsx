/*
 * Asks for one role and any number of use cases, and lets the user go on once either question has
 * a usable answer. The answers belong to the parent: each change goes out as a partial update and
 * comes back through the props. Continuing first marks an unanswered question as skipped, while
 * skipping marks both.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { OnboardingQuestionnaire } from '@quorvel/core/onboarding/questionnaire.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Brain,
  Briefcase,
  Code,
  Compass,
  Ellipsis,
  FilePen,
  GraduationCap,
  ListChecks,
  Megaphone,
  Palette,
  PenLine,
  Rocket,
  Search,
  SlidersHorizontal,
  User,
  type LucideIcon,
} from 'lucide-react'
import { QuestionGroup, type QuestionOption } from '../frame/question-group.tsx'
import { StepFooter, StepHeading } from '../frame/step-blocks.tsx'

/**
 * The keys are the slugs that are saved as answers and looked up in the translations, so renaming
 * one affects both. Their order here is the order on screen.
 */
const ROLES: Record<string, LucideIcon> = {
  engineer: Code,
  product: Briefcase,
  designer: Palette,
  founder: Rocket,
  marketing: Megaphone,
  writer: PenLine,
  research: Search,
  ops: SlidersHorizontal,
  student: GraduationCap,
  other: Ellipsis,
}

const USE_CASES: Record<string, LucideIcon> = {
  ship_code: Code,
  manage_team: ListChecks,
  personal_tasks: User,
  plan_research: Brain,
  write_publish: FilePen,
  automate_ops: SlidersHorizontal,
  evaluate: Compass,
  other: Ellipsis,
}

/**
 * Clears the answer and its free text together with setting the flag, so a skipped question keeps
 * no leftovers.
 */
const skippedRole = { role: null, role_other: null, role_skipped: true }
const skippedUseCase = { use_case: [], use_case_other: null, use_case_skipped: true }

/**
 * Null, an empty string and mere spaces all count as no text.
 */
const hasText = (text: string | null) => (text ?? '').trim() !== ''

interface StepAboutYouProps {
  answers: OnboardingQuestionnaire
  /** Called for every keystroke; the flow saves each change. */
  onChange: (changes: Partial<OnboardingQuestionnaire>) => void
  onAdvance: () => void
  onSkip: () => void
}

export function StepAboutYou({ answers, onChange, onAdvance, onSkip }: StepAboutYouProps) {
  const { t } = useT('onboarding')
  const { role, role_other, use_case, use_case_other } = answers
  // Choosing `other` is an answer only once its text is filled in.
  const hasRole = role !== null && (role !== 'other' || hasText(role_other))
  // `['ship_code', 'other']` counts even without text, but `['other']` needs it. The length check
  // keeps text that remains after everything was deselected from counting as an answer.
  const hasUseCase = use_case.some((slug) => slug !== 'other') || (use_case.length > 0 && hasText(use_case_other))
  const canContinue = hasRole || hasUseCase

  const confirmAdvance = () => {
    // The question groups call this as well, through `onConfirm`, where the disabled state of the
    // button offers no protection.
    if (!canContinue) return
    // Spreading `false` adds nothing, so only the unanswered question is patched: role `writer`
    // with no use case sends just `skippedUseCase`. An `other` without text is reset here, too.
    // The update goes out before the step advances, and not at all if both questions are answered.
    if (!hasRole || !hasUseCase) onChange({ ...(!hasRole && skippedRole), ...(!hasUseCase && skippedUseCase) })
    onAdvance()
  }
  // Picking a listed role drops the text that was typed for `other`; picking `other` leaves it
  // alone. Either way the question no longer counts as skipped.
  const pickRole = (slug: string) =>
    onChange({ role: slug, role_skipped: false, ...(slug !== 'other' && { role_other: null }) })
  // Removes the slug if it is selected and appends it otherwise, so the list has no duplicates and
  // keeps the order of picking. It builds a new array, because the current one belongs to the
  // parent.
  const toggleUseCase = (slug: string) =>
    onChange({
      use_case: use_case.includes(slug) ? use_case.filter((entry) => entry !== slug) : [...use_case, slug],
      use_case_skipped: false,
    })
  const optionsOf = (icons: Record<string, LucideIcon>, question: 'role' | 'use_case'): QuestionOption[] =>
    Object.entries(icons).map(([slug, icon]) => ({
      slug,
      icon,
      label: t(($) => $.questions[question][slug]),
      isOther: slug === 'other',
    }))

  return (
    <>
      <StepHeading title={t(($) => $.questions.about_you.question)} />
      <div className="flex flex-col gap-8">
        <QuestionGroup
          question={t(($) => $.questions.role.question)}
          options={optionsOf(ROLES, 'role')}
          selectedSlugs={role === null ? [] : [role]}
          otherValue={role_other ?? ''}
          onOtherChange={(text) => onChange({ role_other: text })}
          otherPlaceholder={t(($) => $.questions.role.other_placeholder)}
          onAnswer={pickRole}
          onConfirm={confirmAdvance}
        />
        <QuestionGroup
          multiSelect
          question={t(($) => $.questions.use_case.question)}
          options={optionsOf(USE_CASES, 'use_case')}
          selectedSlugs={use_case}
          otherValue={use_case_other ?? ''}
          onOtherChange={(text) => onChange({ use_case_other: text })}
          otherPlaceholder={t(($) => $.questions.use_case.other_placeholder)}
          onAnswer={toggleUseCase}
          onConfirm={confirmAdvance}
        />
      </div>
      <StepFooter hint={canContinue ? undefined : t(($) => $.step_question.hint_pick)}>
        <Button size="lg" disabled={!canContinue} onClick={confirmAdvance}>
          {t(($) => $.common.continue)}
        </Button>
        <Button
          variant="ghost"
          size="lg"
          onClick={() => {
            // Discards whatever was picked so far, even complete answers, and does so before the
            // flow is told to move on.
            onChange({ ...skippedRole, ...skippedUseCase })
            onSkip()
          }}
        >
          {t(($) => $.common.skip)}
        </Button>
      </StepFooter>
    </>
  )
}
