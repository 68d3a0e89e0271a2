/*
 * Renders the states of the runtime step: a scan in progress, the runtimes that were found, and an
 * empty result with a way to skip. The views hold no state of their own: data, selection and busy
 * flags come in as props, and user actions go out through callbacks. The found and empty views
 * gather the refresh props with a rest pattern and hand them to the same button, so refreshing
 * looks and behaves alike in both.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { ArrowRight, RefreshCw } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { OrsaRuntimeChoice } from '../../runtimes/components/orsa-runtime-choice.tsx'

/**
 * The views that offer a refresh extend this, so a field added here reaches the button through
 * their rest props.
 */
interface RefreshProps {
  onRefresh: () => void
  refreshing: boolean
}

/**
 * The button is disabled while a refresh runs, so a second click can't start another one. Its
 * automatic left margin pushes it to the end of the flex row in which both views place it.
 */
function RefreshButton({ onRefresh, refreshing }: RefreshProps) {
  const { t } = useT('onboarding')
  return (
    <Button variant="ghost" size="sm" className="ml-auto" disabled={refreshing} onClick={onRefresh}>
      <RefreshCw className={cn(refreshing && 'animate-spin')} />
      {refreshing ? t(($) => $.step_runtime.refreshing) : t(($) => $.step_runtime.refresh)}
    </Button>
  )
}

/**
 * Product names, so they are not translated. Each one is also the React key in the sentence below
 * and must be unique.
 */
const TOOLS = ['Claude Code', 'Codex', 'Cursor']

/**
 * Puts the tool names between two translated parts. The separator comes before each name but the
 * first, which gives "Claude Code, Codex, Cursor". JSX drops the line breaks between the
 * expressions, so a space next to the names has to be part of the translated text.
 */
const ToolSentence = ({ before, after }: { before: string; after: string }) => (
  <p className="mt-1 mb-5 text-body text-muted-foreground">
    {before}
    {TOOLS.map((tool, index) => (
      <Fragment key={tool}>
        {index > 0 && ', '}
        <strong className="font-medium text-foreground">{tool}</strong>
      </Fragment>
    ))}
    {after}
  </p>
)

const Headline = ({ children }: { children: ReactNode }) => <h2 className="text-title">{children}</h2>

export function ScanningView() {
  const { t } = useT('onboarding')
  return (
    <>
      <Headline>{t(($) => $.step_runtime.scanning_headline)}</Headline>
      <ToolSentence
        before={t(($) => $.step_runtime.scanning_lede_prefix)}
        after={t(($) => $.step_runtime.scanning_lede_suffix)}
      />
      <div className="grid gap-3 sm:grid-cols-2">
        <SkeletonRuntimeCard />
        <SkeletonRuntimeCard />
      </div>
    </>
  )
}

/**
 * Hidden from screen readers, because the headline already tells that a scan is running. This
 * constant may stand below the view that uses it, since it is read only on rendering, when the
 * module has been evaluated.
 */
const SkeletonRuntimeCard = () => (
  <div aria-hidden className="flex items-center gap-3 rounded-card border border-surface-border px-3 py-2.5">
    <Skeleton className="size-8" />
    <span className="flex flex-1 flex-col gap-2">
      <Skeleton className="h-3 w-3/4" />
      <Skeleton className="h-2.5 w-1/2" />
    </span>
    <Skeleton className="size-2 rounded-full" />
  </div>
)

/**
 * `selectedId` is null while nothing is selected, and an empty `model` means the runtime's
 * default.
 */
interface FoundViewProps extends RefreshProps {
  wsSlug: string
  runtimes: readonly AgentRuntime[]
  selectedId: string | null
  onSelect: (id: string) => void
  model: string
  onModelChange: (model: string) => void
  currentUserId: string | null
}

/**
 * Expects at least one runtime. The step switches to this view only when the list has entries;
 * with an empty list the status would compare 0 with 0 and report everything as online.
 */
export function FoundView({
  wsSlug,
  runtimes,
  selectedId,
  onSelect,
  model,
  onModelChange,
  currentUserId,
  ...refresh
}: FoundViewProps) {
  const { t } = useT('onboarding')
  // Any status but `online` counts as not online.
  const onlineCount = runtimes.filter(({ status }) => status === 'online').length
  // With three runtimes, three online gives the "all" text, none gives the "none" text, and two
  // gives the counted text with 2.
  const status = () => {
    if (onlineCount === runtimes.length) return t(($) => $.step_runtime.status_all_online)
    if (onlineCount === 0) return t(($) => $.step_runtime.status_none_online)
    return t(($) => $.step_runtime.status_n_online, { count: onlineCount })
  }
  return (
    <>
      <Headline>{t(($) => $.step_runtime.found_headline)}</Headline>
      <div className="mt-1 mb-4 flex items-center gap-1.5 text-label text-muted-foreground">
        {t(($) => $.step_runtime.runtime_count, { count: runtimes.length })}
        <span aria-hidden>·</span>
        <span className={cn('flex items-center gap-1.5', onlineCount > 0 && 'text-success')}>
          <span aria-hidden className="size-1.5 rounded-full bg-current" />
          {status()}
        </span>
        <RefreshButton {...refresh} />
      </div>
      <OrsaRuntimeChoice
        workspaceSlug={wsSlug}
        runtimes={runtimes}
        currentUserId={currentUserId}
        value={{ runtimeId: selectedId ?? '', model }}
        onChange={(next) => {
          // The choice component reports runtime and model together, so each is compared with its
          // current value and only a real change is passed on. Going from runtime `a` with no
          // model to runtime `a` with model `m` calls only `onModelChange`.
          if (next.runtimeId !== selectedId) onSelect(next.runtimeId)
          if (next.model !== model) onModelChange(next.model)
        }}
      />
    </>
  )
}

interface EmptyViewProps extends RefreshProps {
  onSkip: () => void
  skipping: boolean
}

/**
 * Skipping is a card in the body here, because the step leaves out its footer, and the skip button
 * in it, while this view is shown.
 */
export function EmptyView({ onSkip, skipping, ...refresh }: EmptyViewProps) {
  const { t } = useT('onboarding')
  return (
    <>
      <div className="flex items-center gap-2">
        <Headline>{t(($) => $.step_runtime.empty_headline)}</Headline>
        <RefreshButton {...refresh} />
      </div>
      <ToolSentence
        before={t(($) => $.step_runtime.empty_lede_prefix)}
        after={t(($) => $.step_runtime.empty_lede_suffix)}
      />
      <div className="flex flex-col gap-3">
        <EmptyCard
          title={t(($) => $.step_runtime.empty_skip_title)}
          subtitle={t(($) => $.step_runtime.empty_skip_subtitle)}
          actionLabel={t(($) => $.step_runtime.empty_skip_action)}
          onAction={onSkip}
          busy={skipping}
        />
        <ComingSoonCard
          title={t(($) => $.step_runtime.empty_waitlist_title)}
          subtitle={t(($) => $.step_runtime.empty_waitlist_subtitle)}
          badgeLabel={t(($) => $.step_runtime.empty_waitlist_action)}
        />
      </div>
    </>
  )
}

/**
 * Shared by both cards so that they line up; each adds its own border colour and background or
 * opacity.
 */
const cardShape = 'flex w-full items-center gap-4 rounded-card border p-4 text-left'

const CardText = ({ title, subtitle }: { title: string; subtitle: string }) => (
  <span className="min-w-0 flex-1">
    <span className="block text-label">{title}</span>
    <span className="block text-label font-normal text-muted-foreground">{subtitle}</span>
  </span>
)

interface EmptyCardProps {
  title: string
  subtitle: string
  actionLabel: string
  onAction: () => void
  busy: boolean
}

/**
 * The whole card is one button, which is why its content is built from spans: a button may not
 * contain block elements such as a div. While `busy` is set it ignores clicks, and a spinner
 * replaces the arrow.
 */
const EmptyCard = ({ title, subtitle, actionLabel, onAction, busy }: EmptyCardProps) => (
  <button
    type="button"
    disabled={busy}
    aria-busy={busy}
    className={cn(cardShape, 'border-surface-border bg-surface hover:bg-surface-hover')}
    onClick={onAction}
  >
    <CardText title={title} subtitle={subtitle} />
    <span className="flex h-7 flex-none items-center gap-1.5 rounded-full bg-primary px-3 text-caption text-primary-foreground">
      {actionLabel}
      {busy ? <Spinner className="size-3.5" /> : <ArrowRight size={14} />}
    </span>
  </button>
)

interface ComingSoonCardProps {
  title: string
  subtitle: string
  badgeLabel: string
}

/**
 * A plain element without a click handler or keyboard focus. The label is a badge rather than a
 * button, so nothing here looks as if it could be pressed.
 */
export const ComingSoonCard = ({ title, subtitle, badgeLabel }: ComingSoonCardProps) => (
  <div aria-disabled className={cn(cardShape, 'border-dashed border-surface-border opacity-60')}>
    <CardText title={title} subtitle={subtitle} />
    <Badge variant="secondary">{badgeLabel}</Badge>
  </div>
)
