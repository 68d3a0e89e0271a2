import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ReactNode } from 'react'
import { LongList } from '../../pickers/long-list.tsx'
import { matchesRow } from '../root/scores.ts'
import { HighlightText } from '../shell/highlight-text.tsx'
import { usePalette } from '../shell/palette-context.ts'
import { PaletteGroup, PaletteItem, RowCheck } from '../shell/palette-list.tsx'

export interface PaletteOption {
  /** Identifies the option. Must be unique on the palette page. */
  value: string
  label: string
  /** Additional search terms. */
  keywords?: readonly string[]
  icon: ReactNode
  /** Whether this is the current value, which gets a check mark. */
  isCurrent?: boolean
  /** The accessible name of the check mark. Defaults to "current". */
  currentLabel?: string
  /** Shown at the end of the row, unless the option is the current value. */
  trailing?: ReactNode
  detail?: ReactNode
  /** Whether matches are highlighted in the label. False for labels that aren't names, such as "No project". */
  isMarked?: boolean
  /** The type of object, such as agent or member. */
  type?: string
  /** Called when an option is chosen. The palette has closed before. */
  onPick: () => void
}

interface OptionListProps {
  heading: string
  options: readonly PaletteOption[]
  query: string
}

/**
 * Lists the options of a palette page that match the query, in their given order, but "No project" and the like last. Enter
 * chooses the first match, which must not clear the value. Renders nothing if there are none.
 */
export function OptionList({ heading, options, query }: OptionListProps) {
  const { t } = useT('search')
  const { close } = usePalette()
  const matches = options.filter(({ label, keywords = [] }) => matchesRow(label, keywords, query))
  const isName = ({ isMarked }: PaletteOption) => isMarked !== false
  const shown = query.trim() ? [...matches.filter(isName), ...matches.filter((option) => !isName(option))] : matches
  if (shown.length === 0) return null
  return (
    <PaletteGroup heading={heading}>
      <LongList entries={shown}>
        {(option) => (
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
        )}
      </LongList>
    </PaletteGroup>
  )
}
