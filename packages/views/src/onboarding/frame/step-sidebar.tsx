/*
 * Draws the side rail of the onboarding, a vertical stepper over an animated backdrop, and
 * provides the Back button and props that the progress bar shares. The index of the current step
 * in ONBOARDING_STEP_ORDER drives the rail: steps before it are done, later ones are upcoming. A
 * done step becomes a link if the caller passes onStepChange and Back is not disabled.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { QuorvelWordmark } from '@quorvel/ui/components/quorvel-wordmark.tsx'
import { Stepper, StepperItem, StepperNav, StepperTitle, StepperTrigger } from '@quorvel/ui/components/stepper.tsx'
import { ArrowLeft, Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { receivesClicks } from '../../platform/window-drag.ts'
import { ONBOARDING_STEP_ORDER, stepPosition, type OnboardingStep } from '../onboarding-steps.ts'
import { DotSphere } from './dot-sphere.tsx'

/**
 * What the sidebar and the progress bar have in common, so that the same values can be spread into
 * both.
 */
export interface StepChromeProps {
  currentStep: OnboardingStep
  /**
   * Leaving it out removes the Back button altogether, whereas backDisabled keeps the button in
   * view but inactive.
   */
  onBack?: (() => void) | undefined
  /** Disables Back and the links to earlier steps, for example while a workspace is being created. */
  backDisabled?: boolean
  footer?: ReactNode
}

interface StepSidebarProps extends StepChromeProps {
  /** Only ever called with an earlier step: going forward needs each step's own validation. */
  onStepChange?: ((step: OnboardingStep) => void) | undefined
}

export function BackButton({ onBack, backDisabled }: Pick<StepChromeProps, 'onBack' | 'backDisabled'>) {
  const { t } = useT('onboarding')
  return (
    onBack && (
      <IconButton
        label={t(($) => $.common.back)}
        tooltipSide="bottom"
        disabled={backDisabled}
        style={receivesClicks}
        onClick={onBack}
      >
        <ArrowLeft />
      </IconButton>
    )
  )
}

/** The progress rail. It is dark in every theme, because the animated backdrop is. */
export function StepSidebar({ currentStep, onBack, backDisabled = false, onStepChange, footer }: StepSidebarProps) {
  const { t } = useT('onboarding')
  // Counts from 0, while the stepper counts from 1: for the third step this is 2 and the stepper's
  // value is 3. The items below add 1 as well, and both must stay shifted alike for the stepper to
  // match them.
  const position = stepPosition(currentStep)
  // The backdrop is positioned absolutely, so the blocks after it are relative in order to be
  // painted above it; a new block without that class would lie under the dots. The stepper has the
  // role group, which does not support aria-orientation, hence the undefined.
  return (
    <aside className="hidden w-76 flex-none p-3 md:block lg:w-88">
      <div className="theme-dark relative flex h-full flex-col overflow-hidden rounded-dialog p-5 text-foreground ring-1 ring-surface-border">
        <div aria-hidden className="pointer-events-none absolute inset-0">
          <DotSphere dotGap={19} motion="wave" sphereCount={5} sphereRadius="20%" dotRadiusMax={1.9} speed={0.4} />
        </div>
        <div className="relative flex h-8 items-center justify-between">
          <QuorvelWordmark className="h-[17px]" title={t(($) => $.step_nav.wordmark)} />
          <BackButton onBack={onBack} backDisabled={backDisabled} />
        </div>
        <Stepper
          role="group"
          aria-label={t(($) => $.step_nav.label)}
          aria-orientation={undefined}
          orientation="vertical"
          value={position + 1}
          className="relative my-auto"
        >
          <StepperNav>
            {ONBOARDING_STEP_ORDER.map((step, index) => {
              // With position 2, the indexes 0 and 1 are done, 2 is current and the rest are
              // upcoming. The line under a done step is bright, so the bright part of the rail
              // ends at the current step.
              const isDone = index < position
              // Built once, because the same mark and title go into either a link or a plain row.
              const content = (
                <>
                  <StepMark number={index + 1} state={isDone ? 'done' : index === position ? 'current' : 'upcoming'} />
                  <StepperTitle className={cn(index > position && 'text-muted-foreground')}>
                    {t(($) => $.step_nav[step].label)}
                  </StepperTitle>
                </>
              )
              // Gives both variants the same height, so that the rail does not shift when a row
              // turns into a link.
              const row = 'flex h-9 items-center gap-3 text-left'
              return (
                <StepperItem key={step} step={index + 1}>
                  {isDone && onStepChange && !backDisabled ? (
                    <StepperTrigger className={cn(row, 'rounded-button')} onClick={() => onStepChange(step)}>
                      {content}
                    </StepperTrigger>
                  ) : (
                    <div className={row}>{content}</div>
                  )}
                  {index < ONBOARDING_STEP_ORDER.length - 1 && (
                    <span
                      aria-hidden
                      className={cn('ml-[9px] block h-6 w-px', isDone ? 'bg-foreground' : 'bg-foreground/25')}
                    />
                  )}
                </StepperItem>
              )
            })}
          </StepperNav>
        </Stepper>
        {footer && <div className="relative -ml-2.5">{footer}</div>}
      </div>
    </aside>
  )
}

/**
 * The three marks share a size of 19px, on which the connecting line depends: its margin of 9px
 * plus its width of 1px leaves 9px on the other side, which centres it. Change the sizes together.
 */
function StepMark({ number, state }: { number: number; state: 'done' | 'current' | 'upcoming' }) {
  if (state === 'done')
    return (
      <span className="flex size-[19px] items-center justify-center rounded-full bg-foreground text-background">
        <Check size={12} strokeWidth={3} />
      </span>
    )
  // The ring of an upcoming step looks empty; its number is there for screen readers.
  return (
    <span
      className={cn(
        'flex size-[19px] items-center justify-center rounded-full border-[1.5px] bg-background',
        state === 'current' ? 'border-foreground' : 'border-foreground/40',
      )}
    >
      {state === 'current' ? (
        <span className="size-[7px] rounded-full bg-foreground" />
      ) : (
        <span className="sr-only">{number}</span>
      )}
    </span>
  )
}
