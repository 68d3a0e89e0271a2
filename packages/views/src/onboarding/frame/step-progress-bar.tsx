/*
 * Shows the progress through onboarding as a row of bars with the current step's name, between
 * Back and an optional footer. The bars are hidden from assistive technology, so the name beside
 * them has to tell which step is open.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ONBOARDING_STEP_ORDER, stepPosition } from '../onboarding-steps.ts'
import { BackButton, type StepChromeProps } from './step-sidebar.tsx'

/** Replaces `StepSidebar` in narrow windows. */
export function StepProgressBar({ currentStep, onBack, backDisabled, footer }: StepChromeProps) {
  const { t } = useT('onboarding')
  // Counts from 0 and includes the current step when filling: position 1 fills the first two bars.
  const position = stepPosition(currentStep)
  return (
    <div className="mb-8 flex items-center gap-3 md:hidden">
      <BackButton onBack={onBack} backDisabled={backDisabled} />
      <div aria-hidden className="flex flex-1 gap-1">
        {ONBOARDING_STEP_ORDER.map((step, index) => (
          <span
            key={step}
            className={cn('h-1 flex-1 rounded-full', index <= position ? 'bg-foreground' : 'bg-muted-foreground/25')}
          />
        ))}
      </div>
      <span className="max-w-32 truncate text-caption text-muted-foreground">
        {t(($) => $.step_nav[ONBOARDING_STEP_ORDER[position]!].label)}
      </span>
      {footer}
    </div>
  )
}
