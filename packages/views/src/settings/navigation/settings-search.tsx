import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useId, useRef, useState, type KeyboardEvent } from 'react'
import { HighlightText } from '../../search/shell/highlight-text.tsx'
import { placeOf, type SettingsSearchResult } from './search-settings.ts'

interface SettingsSearchProps {
  query: string
  onQueryChange: (query: string) => void
  results: readonly SettingsSearchResult[]
  /** Returns where a result is located: its group and, for a single setting, its page. */
  pathOf: (result: SettingsSearchResult) => string
  onOpen: (result: SettingsSearchResult) => void
  /** Called when the empty search field loses the focus. */
  onLeave: () => void
}

/** The search field above the settings navigation, with its results. The focus stays in the field while the user selects a result. */
export function SettingsSearch({ query, onQueryChange, results, pathOf, onOpen, onLeave }: SettingsSearchProps) {
  const { t } = useT('settings')
  const id = useId()
  const [chosen, setChosen] = useState(0)
  const selected = Math.min(chosen, Math.max(results.length - 1, 0))
  const list = useRef<HTMLDivElement>(null)

  const search = (next: string) => {
    onQueryChange(next)
    setChosen(0)
  }
  const select = (index: number) => {
    const next = Math.max(0, Math.min(index, results.length - 1))
    setChosen(next)
    list.current?.querySelectorAll('[role=option]')[next]?.scrollIntoView({ block: 'nearest' })
  }
  const open = (index: number) => {
    const result = results[index]
    if (result) onOpen(result)
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (isImeComposing(event.nativeEvent)) return
    const actions: Record<string, (() => void) | undefined> = {
      ArrowDown: () => select(selected + 1),
      ArrowUp: () => select(selected - 1),
      Enter: () => open(selected),
      Escape: query === '' ? undefined : () => search(''),
    }
    const act = Object.hasOwn(actions, event.key) ? actions[event.key] : undefined
    if (!act) return
    event.preventDefault()
    act()
  }
  const optionId = (index: number) => `${id}-${index}`
  const isSearching = query.trim() !== ''

  return (
    <>
      <div className="flex-none px-3 pb-2">
        <SearchField
          ref={focusOnMount}
          role="combobox"
          label={t(($) => $.search.label)}
          placeholder={t(($) => $.search.placeholder)}
          aria-expanded={isSearching}
          aria-controls={id}
          aria-activedescendant={isSearching && results.length > 0 ? optionId(selected) : undefined}
          autoComplete="off"
          spellCheck={false}
          value={query}
          onValueChange={search}
          onKeyDown={onKeyDown}
          onBlur={() => query === '' && onLeave()}
          className="h-(--button-height-sm)"
        />
      </div>
      {isSearching && (
        <div
          ref={list}
          id={id}
          role="listbox"
          aria-label={t(($) => $.search.results)}
          className="flex min-h-0 flex-1 flex-col gap-0.5 overflow-y-auto px-2 pb-2"
        >
          {results.length === 0 && (
            <p className="px-3 py-4 text-caption text-muted-foreground">{t(($) => $.search.no_results)}</p>
          )}
          {results.map((result, index) => (
            // The keys are handled by the field, which keeps the focus.
            // oxlint-disable-next-line jsx-a11y/click-events-have-key-events
            <div
              key={placeOf(result)}
              id={optionId(index)}
              role="option"
              tabIndex={-1}
              aria-selected={index === selected}
              className={cn(
                'flex flex-none cursor-pointer flex-col rounded-button px-3 py-1.5',
                'aria-selected:bg-sidebar-accent',
              )}
              onPointerMove={() => setChosen(index)}
              onPointerDown={(event) => event.preventDefault()}
              onClick={() => open(index)}
            >
              <span className="truncate text-label">
                <HighlightText text={result.title} query={query} />
              </span>
              {result.snippet && (
                <span className="truncate text-caption text-muted-foreground">
                  <HighlightText text={result.snippet} query={query} />
                </span>
              )}
              <span className="truncate text-caption text-faint-foreground">{pathOf(result)}</span>
            </div>
          ))}
        </div>
      )}
    </>
  )
}
