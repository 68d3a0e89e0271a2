import { cn } from '@quorvel/core/lib/cn.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react'

interface SortHeaderProps {
  title: string
  numeric: boolean
  sorted: 'asc' | 'desc' | undefined
  onToggle: (event: unknown) => void
}

/** The header of a sortable column. Aligned to the right if the column has numbers. */
export function SortHeader({ title, numeric, sorted, onToggle }: SortHeaderProps) {
  const Icon = sorted === 'asc' ? ArrowUp : sorted === 'desc' ? ArrowDown : ChevronsUpDown
  return (
    <button
      type="button"
      onClick={onToggle}
      className={cn(
        'group/sort flex size-full items-center gap-1 text-left outline-offset-0 hover:text-foreground',
        numeric && 'flex-row-reverse text-right',
      )}
    >
      <TruncatedTooltip content={title}>
        <span className="truncate">{title}</span>
      </TruncatedTooltip>
      <Icon
        size={12}
        className={cn(
          'flex-none',
          !sorted && 'opacity-0 group-hover/sort:opacity-100 group-focus-visible/sort:opacity-100',
        )}
      />
    </button>
  )
}
