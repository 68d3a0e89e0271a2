/*
 * Renders the opening screen of onboarding: text and buttons in one column and, on large screens,
 * an illustration in a second one. The buttons that continue or skip go through one runner, which
 * keeps the name of the running action in state and blocks a second start until it has settled.
 * Running in a browser changes the wording, adds a download link and drops the initial focus, but
 * the main button still calls the same action.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { QuorvelStarRow } from '@quorvel/ui/components/quorvel-stars.tsx'
import { QuorvelWordmark } from '@quorvel/ui/components/quorvel-wordmark.tsx'
import { ArrowRight, Download } from 'lucide-react'
import { useState } from 'react'
import { DragStrip } from '../../platform/drag-strip.tsx'
import { STEP_ENTRANCE } from '../frame/step-shell.tsx'
import { WelcomeIllustration } from './welcome-illustration.tsx'

interface StepWelcomeProps {
  /**
   * May return a promise. The buttons then stay disabled until it settles.
   */
  onNext: () => unknown
  /** Ends onboarding and opens the user's existing workspace. Left out when there is none. */
  onSkip?: (() => Promise<unknown>) | undefined
  /** Whether the flow runs in a browser. The screen then also offers the desktop app. */
  isWeb?: boolean
}

export function StepWelcome({ onNext, onSkip, isWeb = false }: StepWelcomeProps) {
  const { t } = useT('onboarding')
  // Null means that nothing is running. A name is kept instead of a boolean because both buttons
  // are disabled together, while just the pressed one shows that it is loading.
  const [pending, setPending] = useState<'next' | 'skip' | null>(null)
  const run = async (name: 'next' | 'skip', action: () => unknown) => {
    if (pending) return
    setPending(name)
    try {
      // The call sits inside the try, so an action that throws at once is handled like one whose
      // promise rejects. Awaiting a plain value works too.
      await action()
    } catch {
      // The flow has already shown the error.
    } finally {
      // Also runs after a failure, so the user can try again: pending goes from null to 'skip' and
      // back to null.
      setPending(null)
    }
  }
  // Shared by the browser and the desktop variant of the main button. `as const` keeps 'lg' a
  // literal type instead of widening it to string.
  const next = {
    size: 'lg',
    disabled: pending !== null,
    loading: pending === 'next',
    onClick: () => void run('next', onNext),
  } as const
  return (
    <div className={`grid min-h-[max(100dvh,640px)] lg:grid-cols-2 ${STEP_ENTRANCE}`}>
      <div className="flex flex-col">
        <DragStrip />
        <main className="m-auto w-full max-w-[540px] px-8 pb-16">
          <QuorvelWordmark className="h-[35px]" title={t(($) => $.welcome.wordmark)} writeDelayMs={200} />
          <h1 className="mt-12 text-display text-balance">
            {t(($) => $.welcome.headline_line1)}
            <br />
            {t(($) => $.welcome.headline_line2)} <em className="text-brand">{t(($) => $.welcome.headline_emphasis)}</em>
          </h1>
          <p className="mt-4 max-w-md text-title-sm font-normal text-muted-foreground">{t(($) => $.welcome.lede)}</p>
          {isWeb && <p className="mt-2 text-body text-muted-foreground">{t(($) => $.welcome.lede_web)}</p>}
          <div className="mt-8 flex flex-wrap gap-3">
            {isWeb ? (
              <>
                <Button size="lg" render={<a href="/download" target="_blank" rel="noopener noreferrer" />}>
                  <Download />
                  {t(($) => $.welcome.download_desktop)}
                </Button>
                <Button variant="outline" {...next}>
                  {t(($) => $.welcome.continue_on_web)}
                  <ArrowRight />
                </Button>
              </>
            ) : (
              // oxlint-disable-next-line jsx-a11y/no-autofocus -- so that Enter opens the next step
              <Button {...next} autoFocus>
                {t(($) => $.welcome.start_exploring)}
                <ArrowRight />
              </Button>
            )}
            {onSkip && (
              <Button
                variant="ghost"
                size="lg"
                disabled={pending !== null}
                loading={pending === 'skip'}
                onClick={() => void run('skip', onSkip)}
              >
                {t(($) => $.welcome.skip_existing)}
              </Button>
            )}
          </div>
        </main>
      </div>
      <div className="relative hidden flex-col overflow-hidden border-l bg-muted lg:flex">
        <QuorvelStarRow
          count={9}
          className="pointer-events-none absolute -bottom-10 left-1/2 w-[130%] -translate-x-1/2 text-muted-foreground/15"
        />
        <DragStrip />
        <WelcomeIllustration />
      </div>
    </div>
  )
}
