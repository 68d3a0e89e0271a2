import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ReactNode } from 'react'
import { matchesRow } from '../root/scores.ts'
import { HighlightText } from '../shell/highlight-text.tsx'
import { usePalette } from '../shell/palette-context.ts'
import { PaletteGroup, PaletteItem, RowCheck } from '../shell/palette-list.tsx'

export interface PaletteOption {
  /** Unique on the page. */
  value: string
  label: string
  /** Other words that find the option. */
  keywords?: readonly string[]
  icon: ReactNode
  /** It is set now. */
  isCurrent?: boolean
  /** For assistive technology, in place of "current". */
  currentLabel?: string
  /** Stands at the end of a row that isn't current. */
  trailing?: ReactNode
  detail?: ReactNode
  /** False for rows that are no name, such as "No project". */
  isMarked?: boolean
  /** Who the row is, where it isn't a plain value. */
  type?: string
  /** Runs once the palette has closed. */
  onPick: () => void
}

interface OptionListProps {
  heading: string
  options: readonly PaletteOption[]
  query: string
}

/** The choices of a palette page that answer the typed text, in their own order. Nothing without any. */
export function OptionList({ heading, options, query }: OptionListProps) {
  const { t } = useT('search')
  const { close } = usePalette()
  const shown = options.filter(({ label, keywords = [] }) => matchesRow(label, keywords, query))
  if (shown.length === 0) return null
  return (
    <PaletteGroup heading={heading}>
      {shown.map((option) => (
        <PaletteItem
          key={option.value}
          value={option.value}
          type={option.type ?? 'option'}
          onSelect={() => {
            close()
            option.onPick()
          }}
        >
          {option.icon}
          <span className="min-w-0 truncate">
            {option.isMarked === false ? option.label : <HighlightText text={option.label} query={query} />}
          </span>
          {option.detail}
          {option.isCurrent ? <RowCheck label={option.currentLabel ?? t(($) => $.pages.current)} /> : option.trailing}
        </PaletteItem>
      ))}
    </PaletteGroup>
  )
}
