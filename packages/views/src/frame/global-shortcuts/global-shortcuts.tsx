import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { isOpenToGuests, type WorkspacePage } from '@quorvel/core/paths/workspace-pages.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { topmostDialog } from '@quorvel/ui/lib/dialog-keys.ts'
import { useEffect, useEffectEvent } from 'react'
import { isFloatingChatRouteSuppressed } from '../../chat/window/floating-chat-route.ts'
import { openCreateIssueForPath } from '../../issues/create/open-create-issue.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { useSearchStore } from '../../search/search-store.ts'
import { closeCommandPalette, toggleCommandPalette } from '../frame-commands.ts'
import { listenForShortcuts, type ShortcutRunners } from './listen-for-shortcuts.ts'

const destinations = {
  goInbox: 'inbox',
  goChat: 'chat',
  goMyIssues: 'myIssues',
  goIssues: 'issues',
  goProjects: 'projects',
  goAutopilots: 'autopilots',
  goAgents: 'agents',
  goSquads: 'squads',
  goUsage: 'usage',
  goRuntimes: 'runtimes',
  goSkills: 'skills',
  goSettings: 'settings',
} as const satisfies Partial<Record<ShortcutActionId, WorkspacePage>>

/** Guests can't create or change issues, and have no chats. */
const memberActions: ReadonlySet<string> = new Set<ShortcutActionId>([
  ...(['createIssue', 'toggleChat', 'newChat'] as const),
  ...(['setIssueStatus', 'assignIssue', 'setIssuePriority', 'setIssueLabels', 'setIssueDueDate'] as const),
  ...(['moveIssueToProject', 'runIssueQuickAction'] as const),
])
export function isShortcutActionAvailable(action: string, guest: boolean): boolean {
  const page = (destinations as Partial<Record<string, WorkspacePage>>)[action]
  return !guest || (page ? isOpenToGuests(page) : !memberActions.has(action))
}

/** Returns an action that does nothing while a dialog other than the command palette is open. */
const unlessInDialog = (run: () => void) => () => {
  // The modal store also knows dialogs whose code is still loading, and dialogs behind the palette.
  const isInDialog = useModalStore.getState().modal !== null || (!useSearchStore.getState().open && topmostDialog())
  if (!isInDialog) run()
}

/**
 * Returns the actions for the floating chat. Returns none if it can't be opened on this page, so that other handlers
 * receive the keys.
 */
function chatRunners(pathname: string, chatPath: string): ShortcutRunners {
  const chat = useChatStore.getState()
  if (!chat?.floatingChatEnabled || isFloatingChatRouteSuppressed(pathname, chatPath)) return {}
  const { isOpen, activeSessionId, toggle, setOpen, startNewChat } = chat
  const isNewChatOpen = isOpen && activeSessionId === null
  // The command palette lists both shortcuts, so people also press them there. If it stayed open, it would cover the chat.
  return {
    toggleChat: unlessInDialog(() => {
      closeCommandPalette()
      toggle()
    }),
    newChat: unlessInDialog(() => {
      closeCommandPalette()
      if (isNewChatOpen) setOpen(false)
      else startNewChat()
    }),
  }
}

/** Handles the shortcuts that work on every page of a workspace. Renders nothing. */
export function GlobalShortcuts(): null {
  const { push, back, forward, pathname } = useNavigation()
  const paths = useWorkspacePaths()
  const shell = useAppShell()
  const sidebar = useSidebarSafe()
  const isGuest = useIsGuest(useWorkspaceId())

  const runners = useEffectEvent((): ShortcutRunners => {
    const pages = Object.entries(destinations).map(([action, page]) => {
      const path = paths[page]()
      const go = () => {
        if (path !== pathname) push(path)
      }
      return [action, go]
    })
    const all: ShortcutRunners = {
      openSearch: toggleCommandPalette,
      createIssue: unlessInDialog(() => openCreateIssueForPath(pathname)),
      toggleSidebar: () => (shell?.toggleNav ?? sidebar?.toggleSidebar)?.(),
      showShortcuts: unlessInDialog(() => useModalStore.getState().open('keyboard-shortcuts')),
      ...chatRunners(pathname, paths.chat()),
      goBack: back,
      goForward: () => forward?.(),
      ...Object.fromEntries(pages),
    }
    return Object.fromEntries(Object.entries(all).filter(([action]) => isShortcutActionAvailable(action, isGuest)))
  })
  useEffect(() => listenForShortcuts(() => runners()), [])
  return null
}
