import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SidebarTrigger } from '@quorvel/ui/components/sidebar.tsx'
import { Tooltip, TooltipContent, TooltipTrigger } from '@quorvel/ui/components/tooltip.tsx'
import { useAppShell } from '@quorvel/views/layout/app-shell/app-shell.tsx'
import { ActionShortcutKeycaps } from '@quorvel/views/layout/keycaps/action-shortcut-keycaps.tsx'
import { ArrowLeft, ArrowRight, type LucideIcon } from 'lucide-react'
import { memo, useState, type MouseEvent } from 'react'
import { useTabHistory } from '../tabs/navigation/tab-history.ts'
import type { HistoryDirection } from './history-indices.ts'
import { HistoryMenu, type OpenHistory } from './history-menu.tsx'
import { useLongPress } from './use-long-press.ts'
import { dragsWindow, exemptFromDrag } from './window-drag.ts'

/**
 * The width of the toolbar: 88px for the window buttons of macOS, plus the controls, which scale with the font size.
 */
export const WINDOW_TOOLBAR_WIDTH = '(88px + 7rem)'

/** A click on one of the buttons doesn't take the focus from the text in which somebody is writing. */
const keepFocusInPage = (event: MouseEvent) => event.preventDefault()

/** The back and forward buttons and the sidebar switch, beside the window's own buttons. */
export function WindowToolbar() {
  const { canGoBack, canGoForward, goBack, goForward } = useTabHistory()
  return <Toolbar {...{ canGoBack, canGoForward, goBack, goForward }} />
}

type Steps = Pick<ReturnType<typeof useTabHistory>, 'canGoBack' | 'canGoForward' | 'goBack' | 'goForward'>

/** Memoised, because most history changes leave the buttons as they are. */
const Toolbar = memo(function Toolbar({ canGoBack, canGoForward, goBack, goForward }: Steps) {
  const { t } = useT('layout')
  const shell = useAppShell()
  const [history, setHistory] = useState<OpenHistory | null>(null)
  const openHistory = (mode: HistoryDirection) => (anchor: HTMLElement) => setHistory({ mode, anchor })

  return (
    <div
      data-slot="window-toolbar"
      data-qv="window-toolbar"
      style={{ width: `calc${WINDOW_TOOLBAR_WIDTH}` }}
      className={cn('fixed top-0 left-0 z-30 flex h-10 items-center pr-3 pl-[88px]', dragsWindow)}
    >
      <div className={cn('flex items-center gap-2', exemptFromDrag)}>
        <HistoryButton
          mode="back"
          label={t(($) => $.window.go_back)}
          icon={ArrowLeft}
          shortcut="goBack"
          disabled={!canGoBack}
          open={history}
          onStep={goBack}
          onOpenHistory={openHistory('back')}
        />
        <HistoryButton
          mode="forward"
          label={t(($) => $.window.go_forward)}
          icon={ArrowRight}
          shortcut="goForward"
          disabled={!canGoForward}
          open={history}
          onStep={goForward}
          onOpenHistory={openHistory('forward')}
        />
        <SidebarTrigger
          shortcut={<ActionShortcutKeycaps action="toggleSidebar" />}
          onMouseDown={keepFocusInPage}
          onClick={(event) => {
            if (!shell) return
            event.preventDefault()
            shell.toggleNav()
          }}
        />
      </div>
      <HistoryMenu open={history} onClose={() => setHistory(null)} />
    </div>
  )
})

interface HistoryButtonProps {
  mode: HistoryDirection
  label: string
  icon: LucideIcon
  shortcut: ShortcutActionId
  disabled: boolean
  open: OpenHistory | null
  onStep: () => void
  onOpenHistory: (anchor: HTMLElement) => void
}

/** A click goes one step back or forward. A long press, right-click or the Down key opens the history menu. */
function HistoryButton({
  mode,
  label,
  icon: Icon,
  shortcut,
  disabled,
  open,
  onStep,
  onOpenHistory,
}: HistoryButtonProps) {
  const { t } = useT('layout')
  const { consumeClick, ...pressHandlers } = useLongPress(disabled, onOpenHistory)
  const [isHinted, setHinted] = useState(false)
  return (
    <Tooltip open={isHinted && open === null} onOpenChange={setHinted}>
      <TooltipTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            disabled={disabled}
            aria-label={label}
            aria-haspopup="menu"
            aria-expanded={open?.mode === mode}
            className="data-disabled:opacity-30"
            {...pressHandlers}
            onMouseDown={keepFocusInPage}
            onClick={(event) => {
              if (consumeClick()) event.preventDefault()
              else onStep()
            }}
            onContextMenu={(event) => {
              event.preventDefault()
              onOpenHistory(event.currentTarget)
            }}
            onKeyDown={(event) => {
              if (event.key !== 'ArrowDown') return
              event.preventDefault()
              onOpenHistory(event.currentTarget)
            }}
          />
        }
      >
        <Icon />
      </TooltipTrigger>
      <TooltipContent side="bottom">
        {label}
        <ActionShortcutKeycaps action={shortcut} />
        <span className="opacity-70">{t(($) => $.window.hold_for_history)}</span>
      </TooltipContent>
    </Tooltip>
  )
}
