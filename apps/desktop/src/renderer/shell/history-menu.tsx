import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useEffect, useRef, type Ref } from 'react'
import { ResourceLeadingVisual } from '../tabs/presentation/resource-leading-visual.tsx'
import { useTabPresentation } from '../tabs/presentation/use-tab-presentation.ts'
import { useTabHistory } from '../tabs/navigation/tab-history.ts'
import { browsingHistoryKeyForUrl } from '../tabs/store/tab-url-identity.ts'
import { historyIndicesForMenu, type HistoryDirection } from './history-indices.ts'

export interface OpenHistory {
  mode: HistoryDirection
  anchor: HTMLElement
}

interface HistoryMenuProps {
  open: OpenHistory | null
  onClose: () => void
}

/** Lists the pages before or after the current one in the active tab's history, nearest first. */
export function HistoryMenu({ open, onClose }: HistoryMenuProps) {
  // Kept after `open` becomes null, because the menu still has to restore the focus when it has faded out.
  const last = useRef(open)
  useEffect(() => {
    if (open) last.current = open
  }, [open])

  return (
    <DropdownMenu
      open={open !== null}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={(isOpen) => !isOpen && last.current && focusHistoryButton(last.current.anchor)}
    >
      <DropdownMenuContent anchor={open?.anchor} finalFocus={false} className="w-80 max-w-[calc(100vw-1rem)]">
        {open && <HistoryEntries mode={open.mode} onChosen={onClose} />}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/** Focuses the button that opened the menu, or the other one if it is now disabled because the tab is at an end of its history. */
function focusHistoryButton(opener: HTMLElement): void {
  const button = opener.matches(':disabled')
    ? opener.parentElement?.querySelector<HTMLElement>('button:enabled')
    : opener
  button?.focus()
}

/**
 * Focuses the menu's first item. Base UI only does that for menus with a trigger element. Waits until the menu has registered the
 * item, because the first arrow key would do nothing otherwise.
 */
const focusFirst = (item: HTMLElement | null) => queueMicrotask(() => focusOnMount(item))

function HistoryEntries({ mode, onChosen }: { mode: HistoryDirection; onChosen: () => void }) {
  const { t } = useT('layout')
  const { historyEntries, historyIndex, browsingHistory, goToHistoryIndex } = useTabHistory()
  const titleOf = (url: string) => {
    const key = browsingHistoryKeyForUrl(url)
    return browsingHistory.find((entry) => entry.title && browsingHistoryKeyForUrl(entry.url) === key)?.title
  }
  return (
    <DropdownMenuGroup>
      <DropdownMenuLabel>
        {mode === 'back' ? t(($) => $.window.back_history) : t(($) => $.window.forward_history)}
      </DropdownMenuLabel>
      {historyIndicesForMenu(mode, historyIndex, historyEntries.length).map((index, place) => {
        const url = historyEntries[index]!
        return (
          <HistoryMenuItem
            key={`${index}:${url}`}
            url={url}
            fallbackTitle={titleOf(url)}
            ref={place === 0 ? focusFirst : undefined}
            onSelect={() => {
              goToHistoryIndex(index)
              onChosen()
            }}
          />
        )
      })}
    </DropdownMenuGroup>
  )
}

interface HistoryMenuItemProps {
  url: string
  fallbackTitle: string | undefined
  ref: Ref<HTMLDivElement> | undefined
  onSelect: () => void
}

function HistoryMenuItem({ url, fallbackTitle, ref, onSelect }: HistoryMenuItemProps) {
  const { visual, title } = useTabPresentation(url, fallbackTitle)
  return (
    <DropdownMenuItem ref={ref} className="h-8" onClick={onSelect}>
      <ResourceLeadingVisual visual={visual} />
      <TruncatedTooltip content={title}>
        <span className="min-w-0 flex-1 truncate">{title}</span>
      </TruncatedTooltip>
    </DropdownMenuItem>
  )
}
