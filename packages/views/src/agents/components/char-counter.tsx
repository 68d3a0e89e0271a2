import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'

interface CharCounterProps {
  /** The length of the text. The caller counts it, because different fields count characters in different ways. */
  length: number
  max: number
}

/** Shows the length and the limit of a text field. */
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
