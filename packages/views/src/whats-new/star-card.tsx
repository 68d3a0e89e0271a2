/*
 * Renders the card that asks for a star, naming the agent and how many issues it has done. It
 * decides nothing about when to appear: `StarPrompt` loads it on demand, passes the facts and
 * removes it through `onHide`.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatStarCount, githubStarsOptions } from '@quorvel/core/repository/repository-stars.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Star, X } from 'lucide-react'
import { useId } from 'react'
import { CORNER_CARD_CLASS } from './corner-card.ts'
import { openRepositoryToStar } from './open-repository-to-star.ts'
import type { StarPromptFacts } from './star-prompt.tsx'

/**
 * The close, later and star buttons all end in `onHide`, which also frees the corner for other
 * prompts. A new way to dismiss the card has to call it too.
 */
export default function StarCard({ agentName, doneCount, onHide }: StarPromptFacts & { onHide: () => void }) {
  const { t } = useT('layout')
  // Links the section to its heading, so that screen readers announce the question as the name of
  // the region.
  const titleId = useId()
  const repositoryUrl = useConfigStore((state) => state.repositoryUrl)
  // `stars` stays undefined while the count is loading or when it can't be fetched. The button
  // then simply shows no number, and the check on the type still lets a count of 0 through.
  const { data: stars } = useQuery(githubStarsOptions(useConfigStore((state) => state.repositoryStarsUrl)))
  return (
    <section
      aria-labelledby={titleId}
      aria-live="polite"
      data-slot="star-prompt"
      className={cn(
        CORNER_CARD_CLASS,
        'rounded-card border border-surface-border bg-surface-raised p-4 shadow-floating',
        'transition-[opacity,translate] duration-200 motion-reduce:transition-none starting:translate-y-2 starting:opacity-0',
      )}
    >
      <Button
        variant="ghost"
        size="icon-xs"
        aria-label={t(($) => $.star_prompt.close)}
        className="absolute top-3 right-3"
        onClick={onHide}
      >
        <X />
      </Button>
      <div className="flex gap-3 pr-6">
        <Star size={18} aria-hidden className="mt-0.5 flex-none fill-current text-brand" />
        <div>
          <h2 id={titleId} className="text-title-sm text-pretty">
            {t(($) => $.star_prompt.title, { agent: agentName, count: doneCount })}
          </h2>
          <p className="mt-1 text-pretty text-muted-foreground">{t(($) => $.star_prompt.body)}</p>
        </div>
      </div>
      <div className="mt-4 flex justify-end gap-2">
        <Button variant="ghost" size="sm" onClick={onHide}>
          {t(($) => $.star_prompt.later)}
        </Button>
        <Button
          size="sm"
          aria-label={t(($) => $.star_prompt.star_label)}
          onClick={() => {
            // Opening comes first, while the click is being handled, and the card goes away
            // without waiting for any result.
            openRepositoryToStar(repositoryUrl)
            onHide()
          }}
        >
          <Star size={14} />
          {t(($) => $.star_prompt.star)}
          {typeof stars === 'number' && (
            <span aria-hidden className="ml-1 border-l border-current/25 pl-2 tabular-nums">
              {formatStarCount(stars)}
            </span>
          )}
        </Button>
      </div>
    </section>
  )
}
