import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  type DropdownMenuContentProps,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { toastCopied } from '@quorvel/views/platform/toast-copied.ts'
import type { useRowMenu } from '@quorvel/views/popups/point-menu.ts'
import { useNavigationActions } from '@quorvel/views/navigation/navigation-context.tsx'
import { AppWindow, Link, Pin, PinOff, X } from 'lucide-react'
import { parseIssueWindowPath } from '../../../shared/issue-window.ts'
import { closeTabs } from '../navigation/kept-pages.ts'
import { useTabStore } from '../store/tab-store.ts'
import type { Tab } from '../store/tab-types.ts'

export interface TabMenuProps {
  tab: Tab
  /** The title that the tab currently shows. */
  title: string
  canClose: boolean
  canCloseOthers: boolean
  canCloseRight: boolean
  state: ReturnType<typeof useRowMenu>
  finalFocus: DropdownMenuContentProps['finalFocus']
}

/** The context menu of a tab. */
export function TabMenu({ tab, title, canClose, canCloseOthers, canCloseRight, state, finalFocus }: TabMenuProps) {
  const { t } = useT('settings')
  const { getShareableUrl } = useNavigationActions()
  const issueWindow = parseIssueWindowPath(tab.url)

  const copy = () =>
    toastCopied(
      copyText(getShareableUrl(tab.url)),
      t(($) => $.desktop.tab_bar.link_copied),
    )
  return (
    <DropdownMenu open={state.menu.open} onOpenChange={state.onOpenChange}>
      <DropdownMenuContent anchor={state.anchor} finalFocus={finalFocus}>
        {issueWindow && (
          <>
            <DropdownMenuItem
              onClick={() => void window.desktopAPI?.openIssueWindow({ path: issueWindow.path, title })}
            >
              <AppWindow />
              {t(($) => $.desktop.tab_bar.open_window)}
            </DropdownMenuItem>
            <DropdownMenuSeparator />
          </>
        )}
        <DropdownMenuItem onClick={() => useTabStore.getState().togglePin(tab.id)}>
          {tab.pinned ? <PinOff /> : <Pin />}
          {tab.pinned ? t(($) => $.desktop.tab_bar.unpin) : t(($) => $.desktop.tab_bar.pin)}
        </DropdownMenuItem>
        <DropdownMenuItem onClick={() => void copy()}>
          <Link />
          {t(($) => $.desktop.tab_bar.copy_link)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" disabled={!canClose} onClick={() => closeTabs('closeTab', tab.id)}>
          <X />
          {t(($) => $.desktop.tab_bar.close)}
        </DropdownMenuItem>
        <DropdownMenuItem
          inset
          variant="destructive"
          disabled={!canCloseOthers}
          onClick={() => closeTabs('closeOtherTabs', tab.id)}
        >
          {t(($) => $.desktop.tab_bar.close_others)}
        </DropdownMenuItem>
        <DropdownMenuItem
          inset
          variant="destructive"
          disabled={!canCloseRight}
          onClick={() => closeTabs('closeTabsToRight', tab.id)}
        >
          {t(($) => $.desktop.tab_bar.close_right)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
