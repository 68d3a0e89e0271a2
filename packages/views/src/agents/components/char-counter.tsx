import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'

interface CharCounterProps {
  /** Counted by the caller, whose limit it is. */
  length: number
  max: number
}

/** Stands under a text field with a limit. */
export function CharCounter({ length, max }: CharCounterProps) {
  const { t } = useT('agents')
  const isOver = length > max
  const isNear = !isOver && length >= Math.floor(max * 0.9)
  return (
    <p
      className={cn(
        'text-right text-caption tabular-nums',
        isOver ? 'text-destructive' : isNear ? 'text-warning' : 'text-muted-foreground',
      )}
    >
      {length} / {max}
      {isOver && ` · ${t(($) => $.char_counter.over_limit, { count: length - max })}`}
    </p>
  )
}
