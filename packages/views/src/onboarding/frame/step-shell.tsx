import { useScrollFade } from '@quorvel/ui/hooks/use-scroll-fade.ts'
import { useEffect, useRef, type ReactNode } from 'react'
import { DragStrip } from '../../platform/drag-strip.tsx'
import type { OnboardingStep } from '../onboarding-steps.ts'
import { StepProgressBar } from './step-progress-bar.tsx'
import { StepSidebar } from './step-sidebar.tsx'

/** The entrance animation of the steps and of the welcome screen. */
export const STEP_ENTRANCE = 'animate-in fade-in slide-in-from-bottom-2 duration-300 motion-reduce:animate-none'

/** At least as tall as the pane instead of centred in it, so that the top of a long step is not cut off. */
const STEP_COLUMN = 'mx-auto flex min-h-full w-full max-w-md flex-col'
const STEP_GUTTER = 'px-6 py-8 sm:px-10 lg:px-14 lg:py-10'

interface StepShellProps {
  currentStep: OnboardingStep
  onBack?: (() => void) | undefined
  backDisabled?: boolean
  onStepChange?: ((step: OnboardingStep) => void) | undefined
  /** Shown in the sidebar, and in the progress bar of narrow windows. */
  chromeFooter?: ReactNode
  children: ReactNode
}

export function StepShell({ onStepChange, chromeFooter, children, ...chrome }: StepShellProps) {
  const pane = useRef<HTMLElement>(null)
  const fade = useScrollFade(pane)
  return (
    <div className="flex h-full flex-col">
      <DragStrip />
      <div className="flex min-h-0 flex-1">
        <StepSidebar {...chrome} onStepChange={onStepChange} footer={chromeFooter} />
        <main ref={pane} style={fade} className={`min-w-0 flex-1 overflow-y-auto ${STEP_GUTTER}`}>
          <div className={STEP_COLUMN}>
            <StepProgressBar {...chrome} footer={chromeFooter} />
            <StepContent key={chrome.currentStep}>{children}</StepContent>
          </div>
        </main>
      </div>
    </div>
  )
}

/**
 * Takes the focus when it opens, unless one of its fields has done so. Tab then leads to the step's first answer, and not
 * to the sidebar.
 */
function StepContent({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!content.current?.contains(document.activeElement)) content.current?.focus({ preventScroll: true })
  }, [])
  return (
    <div ref={content} tabIndex={-1} className={`flex flex-1 flex-col outline-none ${STEP_ENTRANCE}`}>
      {children}
    </div>
  )
}
