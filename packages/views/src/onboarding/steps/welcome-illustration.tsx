/*
 * Draws a fixed stack of five invented comment cards as decoration, hidden from assistive
 * technology. The card texts come from the onboarding translations and the status labels from
 * those of issues, while issue numbers, providers, statuses and tilts are written in the markup.
 * Each card joins an avatar, which depends on the shape of its actor, with a body and an optional
 * status footer.
 */
import { statusCategoryOfKey } from '@quorvel/core/issues/status-category.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ReactNode } from 'react'
import { STATUS_CONFIG } from '../../issues/glyphs/status-config.ts'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'

/** Issue prefix of the mock identifiers. */
const PREFIX = 'LRK'

/**
 * The presence of `initial` tells the two shapes apart: people have an initial, agents a provider.
 * Adding `initial` to the second shape would make the avatar show a letter instead of a logo.
 */
type MockActor = { name: string; initial: string } | { name: string; provider: string }

/** A decorative stack of mock comments, in which people and agents work on the same issues. */
export function WelcomeIllustration() {
  const { t } = useT('onboarding')
  // Shortens the lookup: text('card2_body') reads $.welcome.illustration.card2_body. The parameter
  // is a plain string, so the type checker does not notice a misspelt key in a call.
  const text = (key: string) => t(($) => $.welcome.illustration[key])
  return (
    <div aria-hidden className="relative m-auto flex w-full max-w-[460px] flex-col gap-3 px-4 pb-12 select-none">
      <MockActivityCard
        actor={{ name: text('card1_actor_name'), initial: text('card1_actor_initial') }}
        issueId={`${PREFIX}-42`}
        content={
          <>
            <Mention>{text('card1_mention_content')}</Mention>
            {text('card1_body_prefix')}
            <Mention>{text('card1_mention_research')}</Mention>
            {text('card1_body_suffix')}
          </>
        }
      />
      <MockActivityCard
        actor={{ name: text('card2_actor_name'), provider: 'codex' }}
        issueId={`${PREFIX}-42`}
        content={text('card2_body')}
        status="in_progress"
        className="-translate-x-5 -rotate-[1.2deg]"
      />
      <MockActivityCard
        actor={{ name: text('card3_actor_name'), provider: 'hermes' }}
        issueId={`${PREFIX}-38`}
        content={text('card3_body')}
        status="done"
        timestamp={text('card3_timestamp')}
        className="translate-x-8 rotate-[1.6deg]"
      />
      <MockActivityCard
        actor={{ name: text('card4_actor_name'), provider: 'openclaw' }}
        issueId={`${PREFIX}-42`}
        content={text('card4_body')}
        status="in_review"
        className="-translate-x-6 -rotate-[0.8deg]"
      />
      <MockActivityCard
        actor={{ name: text('card5_actor_name'), provider: 'claude' }}
        issueId={`${PREFIX}-35`}
        content={
          <>
            {text('card5_body_prefix')}
            <Mention>{text('card5_mention_you')}</Mention>
            {text('card5_body_suffix')}
          </>
        }
        status="done"
        timestamp={text('card5_timestamp')}
        className="translate-x-6 rotate-1"
      />
    </div>
  )
}

/**
 * The mention stays on one line, so its background is not split by a line break. The sentence
 * around it is passed as a separate prefix and suffix, which lets a translation put words on
 * either side.
 */
const Mention = ({ children }: { children: ReactNode }) => (
  <span className="rounded-xs bg-brand-wash px-1 py-px whitespace-nowrap text-brand">{children}</span>
)

interface MockActivityCardProps {
  actor: MockActor
  issueId: string
  /**
   * A node instead of a string, because two of the cards have highlighted mentions inside their
   * sentence.
   */
  content: ReactNode
  /**
   * Without a status the card has no footer, as in the first card.
   */
  status?: string
  /**
   * Shown inside the status footer, so it has no effect without a status.
   */
  timestamp?: string
  /** Classes that shift and tilt the card. */
  className?: string
}

/**
 * Hovering straightens the card and lifts it by 2px. The translate value is written out so that it
 * can reuse the horizontal shift: a card with translate-x-8 and a tilt of 1.6deg turns to 0 but
 * stays shifted to the right. A plain vertical value without that variable would make it jump
 * sideways.
 */
const MockActivityCard = ({ actor, issueId, content, status, timestamp, className }: MockActivityCardProps) => (
  <div
    className={cn(
      'flex flex-col gap-2 rounded-card border border-surface-border bg-surface p-3.5 shadow-surface',
      'transition duration-200 ease-out hover:rotate-0 hover:shadow-menu hover:[translate:var(--tw-translate-x)_-2px]',
      className,
    )}
  >
    <div className="flex items-center gap-2">
      <MockAvatar actor={actor} />
      <span className="min-w-0 flex-1 truncate text-label">{actor.name}</span>
      <span className="font-mono text-micro text-muted-foreground">{issueId}</span>
    </div>
    <p className="text-body text-muted-foreground">{content}</p>
    {status && <StatusFooter status={status} timestamp={timestamp} />}
  </div>
)

/**
 * The `in` test narrows the union, so `provider` is known to exist in the second branch. Both
 * branches use the same size-6 circle, which keeps the names aligned from card to card.
 */
const MockAvatar = ({ actor }: { actor: MockActor }) =>
  'initial' in actor ? (
    <span className="flex size-6 flex-none items-center justify-center rounded-full bg-foreground text-caption font-semibold text-background">
      {actor.initial}
    </span>
  ) : (
    <span className="flex size-6 flex-none items-center justify-center rounded-full border bg-muted">
      <ProviderLogo provider={actor.provider} className="size-3.5" />
    </span>
  )

/**
 * The status key itself picks the icon and the label, but the colour is looked up by the category
 * of that key. The icon pulses just for 'in_progress', and stays still for users who prefer
 * reduced motion.
 */
function StatusFooter({ status, timestamp }: { status: string; timestamp?: string | undefined }) {
  const { t } = useT('issues')
  return (
    <div className="flex items-center gap-1.5 text-caption">
      <StatusIcon
        status={status}
        className={cn('size-3.5', status === 'in_progress' && 'animate-pulse motion-reduce:animate-none')}
      />
      <span className={STATUS_CONFIG[statusCategoryOfKey(status)].iconColor}>{t(($) => $.status[status])}</span>
      {timestamp && <span className="text-muted-foreground">· {timestamp}</span>}
    </div>
  )
}
