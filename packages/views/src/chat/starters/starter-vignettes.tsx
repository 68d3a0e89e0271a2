import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Check, Clock } from 'lucide-react'

/** Small illustrations for the first cards in a chat. They are decorative, except for the time on the "digest" card. */

const Line = ({ className }: { className?: string }) => (
  <span className={cn('block h-1 rounded-full bg-border', className)} />
)

const AgentMark = ({ className }: { className?: string }) => (
  <span
    className={cn('grid size-4 flex-none place-items-center rounded-xs bg-muted text-[10px] leading-none', className)}
  >
    🦄
  </span>
)

const Card = ({ className, hasAgent = false }: { className?: string; hasAgent?: boolean }) => (
  <span
    className={cn('flex h-5 items-center gap-1 rounded-xs border border-surface-border bg-surface px-1', className)}
  >
    <Line className="flex-1" />
    {hasAgent && <AgentMark className="size-3 text-[8px]" />}
  </span>
)

export const BoardVignette = () => (
  <span aria-hidden className="grid w-full grid-cols-3 gap-1.5">
    <span className="flex flex-col gap-1">
      <Line className="w-3/4" />
      <Card />
      <Card />
    </span>
    <span className="flex flex-col gap-1">
      <Line className="w-3/4 bg-brand" />
      <Card hasAgent className="border-brand" />
    </span>
    <span className="flex flex-col gap-1">
      <Line className="w-3/4" />
      <Card />
      <Card className="opacity-40" />
    </span>
  </span>
)

export const DelegateVignette = () => (
  <span aria-hidden className="flex w-full flex-col gap-1.5">
    {[<Spinner key="working" className="size-3.5" />, <Check key="done" size={14} className="text-success" />].map(
      (mark) => (
        <span
          key={mark.key}
          className="flex h-6 items-center gap-1.5 rounded-xs border border-surface-border bg-surface px-1.5"
        >
          <AgentMark />
          <Line className="flex-1" />
          {mark}
        </span>
      ),
    )}
  </span>
)

export function DigestVignette() {
  const { t } = useT('chat')
  return (
    <span className="flex w-full flex-col items-start gap-2">
      <span className="inline-flex items-center gap-1 rounded-full bg-muted px-1.5 text-micro text-muted-foreground">
        <Clock size={12} aria-hidden />
        {t(($) => $.onboarding_cards.digest_badge)}
      </span>
      {['bg-brand', 'bg-border', 'bg-border opacity-40'].map((dot) => (
        <span key={dot} aria-hidden className="flex w-full items-center gap-1.5">
          <span className={cn('size-1.5 flex-none rounded-full', dot)} />
          <Line className={cn('flex-1', dot.includes('opacity') && 'opacity-40')} />
        </span>
      ))}
    </span>
  )
}
