import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ArrowUpRight } from 'lucide-react'
import { useState } from 'react'
import { BoardVignette, DelegateVignette, DigestVignette } from './starter-vignettes.tsx'

const cards = [
  { key: 'board', Vignette: BoardVignette },
  { key: 'delegate', Vignette: DelegateVignette },
  { key: 'digest', Vignette: DigestVignette },
] as const

interface OnboardingStarterCardsProps {
  onPick: (starter: { label: string; prompt: string }) => unknown
  disabled: boolean
}

/** Suggests three first tasks for the built-in assistant, below its first message. */
export function OnboardingStarterCards({ onPick, disabled }: OnboardingStarterCardsProps) {
  const { t } = useT('chat')
  const [isSending, setSending] = useState(false)
  const isBlocked = disabled || isSending
  const pick = async (label: string, prompt: string) => {
    if (isBlocked) return
    setSending(true)
    try {
      await onPick({ label, prompt })
    } catch {
      // The caller has already shown the error.
    } finally {
      setSending(false)
    }
  }
  return (
    <div className="@container mt-4">
      <div role="group" aria-label={t(($) => $.onboarding_cards.aria_label)} className="grid gap-2 @lg:grid-cols-3">
        {cards.map(({ key, Vignette }) => {
          const title = t(($) => $.onboarding_cards[key].title)
          const prompt = t(($) => $.onboarding_cards[key].prompt)
          return (
            <TooltipHint key={key} label={<span className="block max-w-80 whitespace-pre-line">{prompt}</span>}>
              <button
                type="button"
                aria-label={title}
                disabled={isBlocked}
                onClick={() => void pick(title, prompt)}
                className="flex flex-col items-start gap-1.5 rounded-card border border-surface-border bg-surface p-3 text-left enabled:hover:bg-surface-hover disabled:opacity-50"
              >
                <span className="mb-1 flex h-20 w-full items-center rounded-sm bg-surface-sunken px-3">
                  <Vignette />
                </span>
                <span className="text-label">{title}</span>
                <span className="text-caption text-muted-foreground">{t(($) => $.onboarding_cards[key].desc)}</span>
                <span className="mt-auto inline-flex items-center gap-1 pt-1 text-caption font-medium">
                  {t(($) => $.onboarding_cards.cta)}
                  <ArrowUpRight size={12} aria-hidden />
                </span>
              </button>
            </TooltipHint>
          )
        })}
      </div>
    </div>
  )
}
