import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { isOpenToGuests, type WorkspacePage } from '@quorvel/core/paths/workspace-pages.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { useEffect, useEffectEvent } from 'react'
import { isFloatingChatRouteSuppressed } from '../../chat/window/floating-chat-route.ts'
import { openCreateIssueForPath } from '../../issues/create/open-create-issue.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import type { ModalId } from '../../modals/modals.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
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
    toggleChat() {
      closeCommandPalette()
      toggle()
    },
    newChat() {
      closeCommandPalette()
      if (isNewChatOpen) setOpen(false)
      else startNewChat()
    },
  }
}

const isDialogOpen = () => useModalStore.getState().modal !== null

/** Handles the shortcuts that work on every page of a workspace. Renders nothing. */
export function GlobalShortcuts(): null {
  const { push, back, forward, pathname } = useNavigation()
  const paths = useWorkspacePaths()
  const shell = useAppShell()
  const sidebar = useSidebarSafe()
  const isGuest = useIsGuest(useWorkspaceId())

  const openDialog = (id: ModalId) => () => {
    if (!isDialogOpen()) useModalStore.getState().open(id)
  }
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
      createIssue: () => {
        if (!isDialogOpen()) openCreateIssueForPath(pathname)
      },
      toggleSidebar: () => (shell?.toggleNav ?? sidebar?.toggleSidebar)?.(),
      showShortcuts: openDialog('keyboard-shortcuts'),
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
