import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ArrowDown } from 'lucide-react'
import { usePresence } from '../../../popups/use-presence.ts'

const JUMP_COUNT_CAP = 9

interface JumpToLatestButtonProps {
  shown: boolean
  onClick: () => void
  label: string
  /** The number of new comments. */
  count?: number
}

export function JumpToLatestButton({ shown, onClick, label, count = 0 }: JumpToLatestButtonProps) {
  const { ref, presence } = usePresence<HTMLDivElement>(shown)
  if (!presence) return null
  return (
    <div
      ref={ref}
      data-presence={presence}
      className="absolute inset-y-0 right-0 my-auto size-10 transition-[opacity,translate,scale] data-[presence=entering]:starting:translate-y-2 data-[presence=entering]:starting:scale-96 data-[presence=entering]:starting:opacity-0 data-[presence=leaving]:translate-y-1.5 data-[presence=leaving]:scale-96 data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in motion-reduce:transition-none"
    >
      <TooltipHint label={label}>
        <Button
          variant="outline"
          size="icon"
          aria-label={label}
          onClick={onClick}
          className="size-10 rounded-full bg-surface-raised shadow-menu"
        >
          <ArrowDown />
        </Button>
      </TooltipHint>
      {count > 0 && (
        <span
          aria-hidden
          data-jump-count=""
          className="pointer-events-none absolute -top-1 -right-1 grid h-5 min-w-5 place-items-center rounded-full bg-brand px-1 text-micro text-brand-foreground tabular-nums"
        >
          {count > JUMP_COUNT_CAP ? `${JUMP_COUNT_CAP}+` : count}
        </span>
      )}
    </div>
  )
}
