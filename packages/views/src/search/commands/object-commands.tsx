/*
 * Builds the palette's command groups for the object that the user is working with: a project, an
 * agent, an autopilot, an inbox item or a chat. Each hook takes the context of its own kind, or
 * undefined, and returns null when it has nothing to offer. A command either acts through `run` or
 * names a further `page` and hands it the object that the page needs. The entries are rebuilt on
 * each render, so labels such as pin and unpin follow the data that has loaded by then.
 */
import { canAssignAgentToIssue, isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { canWriteAutopilot } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { usePinChatAgent, useSetChatSessionPinned, useUnpinChatAgent } from '@quorvel/core/chat/chat-mutations.ts'
import { chatPinnedAgentsOptions } from '@quorvel/core/chat/chat-side-records.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { pinListOptions, useCreatePin, useDeletePin } from '@quorvel/core/pins/pin-data.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { isProjectArchived } from '@quorvel/core/projects/project-rules.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { useCurrentMember, useIsGuest } from '@quorvel/core/workspace/members.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useQuery } from '@tanstack/react-query'
import {
  Archive,
  CircleDashed,
  FolderInput,
  Link,
  MailOpen,
  MessageCircle,
  Pause,
  Pin,
  PinOff,
  Play,
  Settings,
  SquarePen,
  UserRoundPlus,
} from 'lucide-react'
import { toast } from 'sonner'
import { useSetStatus } from '../../autopilots/list/use-set-status.ts'
import { useRunAutopilotNow } from '../../autopilots/use-run-autopilot-now.ts'
import { useChatTitle } from '../../chat/sessions/chat-title.ts'
import { openCreateIssueWithPreference } from '../../issues/create/open-create-issue.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'
import type { ContextOf } from '../command-bar-context.ts'
import type { PaletteCommand, PaletteCommandGroup } from '../shell/palette-types.ts'
import { ContextHeading } from './context-heading.tsx'

/** Leaves out commands that do not apply. */
const commandsOf = (commands: readonly (PaletteCommand | false)[]): PaletteCommand[] =>
  commands.filter((command) => command !== false)

/**
 * Guests get two commands, pin and copy link. Other users also get the status command, plus the
 * new-issue command unless the project is archived. They therefore see three commands for an
 * archived project and four otherwise. A condition that fails leaves false in the array, which
 * `commandsOf` removes.
 */
export function useProjectCommandGroup(context: ContextOf<'project'> | undefined): PaletteCommandGroup | null {
  const { t } = useT('search')
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const userId = useAuthStore((state) => state.user?.id) ?? ''
  // The hook has to run even without a project, so a missing context changes the argument instead
  // of skipping the call.
  const { data: pins } = useQuery(pinListOptions(context ? ws : '', userId))
  const { mutate: createPin } = useCreatePin()
  const { mutate: deletePin } = useDeletePin()
  const { getShareableUrl } = useNavigationActions()
  const paths = useWorkspacePaths()
  // Must stay below the hooks. The context can come and go between renders, and React needs the
  // same hooks in the same order each time.
  if (!context) return null

  const { project } = context
  const { id, title } = project
  // Counts as not pinned until the pins have loaded. Both fields are compared, so a pin of another
  // type with the same ID does not match.
  const isPinned = pins?.some(({ item_type, item_id }) => item_type === 'project' && item_id === id) ?? false
  const copyLink = () =>
    toastCopied(
      copyText(getShareableUrl(paths.projectDetail(id))),
      t(($) => $.toast.link_copied),
    )
  return {
    id: 'context-project',
    heading: <ContextHeading label={t(($) => $.context.current_project)} subject={title} />,
    commands: commandsOf([
      !isGuest && {
        id: 'project-status',
        label: t(($) => $.project.change_status),
        icon: CircleDashed,
        keywords: ['status', 'state', '状态'],
        page: { type: 'project-status', project },
        crumb: title,
        primary: true,
      },
      !isGuest &&
        !isProjectArchived(project) && {
          id: 'project-new-issue',
          label: t(($) => $.project.new_issue),
          icon: SquarePen,
          keywords: ['new', 'issue', 'create', '新建', '任务'],
          run: () => openCreateIssueWithPreference({ project_id: id }),
          primary: true,
        },
      {
        id: 'project-pin',
        label: isPinned ? t(($) => $.project.unpin) : t(($) => $.project.pin),
        icon: isPinned ? PinOff : Pin,
        keywords: ['pin', 'sidebar', '固定'],
        // The two mutations name their fields differently: removing takes `itemType` and `itemId`,
        // creating takes `item_type` and `item_id`.
        run: () =>
          isPinned ? deletePin({ itemType: 'project', itemId: id }) : createPin({ item_type: 'project', item_id: id }),
      },
      {
        id: 'project-copy-link',
        label: t(($) => $.project.copy_link),
        icon: Link,
        keywords: ['copy', 'link', 'share', 'url', '复制', '链接'],
        run: () => void copyLink(),
        primary: true,
      },
    ]),
  }
}

/**
 * Chat, assign and new issue need a usable agent and go through `guarded`. Pinning and settings do
 * not, so they also work for an agent that has no runtime or that the user may not assign.
 */
export function useAgentCommandGroup(context: ContextOf<'agent'> | undefined): PaletteCommandGroup | null {
  const { t } = useT('search')
  const { t: agents } = useT('agents')
  const ws = useWorkspaceId()
  const member = useCurrentMember(ws)
  const { data: pinned } = useQuery(chatPinnedAgentsOptions(context ? ws : ''))
  const { mutate: pin } = usePinChatAgent()
  const { mutate: unpin } = useUnpinChatAgent()
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  // An archived agent gets no group at all, unlike an archived project, which only loses one
  // command.
  if (!context || context.agent.archived_at) return null

  const { agent } = context
  const { id, name } = agent
  // Kept apart from `isUsable`, because `guarded` needs to know which of the two conditions failed
  // to show the right reason.
  const isAllowed = canAssignAgentToIssue(agent, member).allowed
  const isUsable = isAllowed && isAgentRuntimeBound(agent)
  const isPinned = pinned?.some(({ agent_id }) => agent_id === id) ?? false
  /**
   * Wraps an action that needs a usable agent. Everybody sees the command, but if the agent can't be used, it only
   * shows the reason.
   */
  const guarded = (action: () => void) => () => {
    // Permission takes precedence in the message. If the user may not assign the agent and it also
    // has no runtime, `isAllowed` is false and the permission toast appears. The runtime toast
    // appears only if the runtime is the sole obstacle.
    if (isUsable) action()
    else if (isAllowed) toast.error(agents(($) => $.detail.runtime_required_toast))
    else toast.error(agents(($) => $.detail.dm_no_permission_toast))
  }
  // The assign command gets a `page` only for a usable agent. Otherwise it gets a `run` whose
  // guarded action is empty: `isUsable` is false in that case, so the action is not reached and
  // only the toast shows.
  return {
    id: 'context-agent',
    heading: <ContextHeading label={t(($) => $.context.current_agent)} subject={name} />,
    commands: [
      {
        id: 'agent-chat',
        label: t(($) => $.agent.chat, { name }),
        icon: MessageCircle,
        keywords: ['chat', 'dm', 'message', 'talk', '对话', '聊天'],
        run: guarded(() => push(paths.chatWithAgent(id))),
        primary: true,
      },
      {
        id: 'agent-assign-issue',
        label: t(($) => $.agent.assign_issue, { name }),
        icon: UserRoundPlus,
        keywords: ['assign', 'issue', '指派', '任务'],
        crumb: name,
        primary: true,
        ...(isUsable ? { page: { type: 'agent-assign-issue', agent } } : { run: guarded(() => {}) }),
      },
      {
        id: 'agent-new-issue',
        label: t(($) => $.agent.new_issue, { name }),
        icon: SquarePen,
        keywords: ['new', 'issue', 'create', '新建', '任务'],
        run: guarded(() => useModalStore.getState().open('quick-create-issue', { agent_id: id })),
      },
      {
        id: 'agent-pin-chat',
        label: isPinned ? t(($) => $.agent.unpin_in_chat) : t(($) => $.agent.pin_in_chat),
        icon: isPinned ? PinOff : Pin,
        keywords: ['pin', 'chat', '固定', '聊天'],
        // Unlike the project pins, these mutations take the bare agent ID.
        run: () => (isPinned ? unpin(id) : pin(id)),
      },
      {
        id: 'agent-settings',
        label: t(($) => $.agent.settings),
        icon: Settings,
        keywords: ['settings', 'configure', 'model', 'runtime', '设置', '配置'],
        run: () => push(`${paths.agentDetail(id)}?view=general`),
        primary: true,
      },
    ],
  }
}

/**
 * Offers nothing unless the user can write the autopilot. An active one gets run now and pause,
 * one in another status gets only resume.
 */
export function useAutopilotCommandGroup(context: ContextOf<'autopilot'> | undefined): PaletteCommandGroup | null {
  const { t } = useT('search')
  const { runNow } = useRunAutopilotNow()
  const setStatus = useSetStatus()
  const autopilot = context?.autopilot
  // Also covers a missing context, because `autopilot` is then undefined. After this line the
  // status is known not to be archived.
  if (!autopilot || autopilot.status === 'archived' || !canWriteAutopilot(autopilot)) return null

  const { id, title } = autopilot
  // Anything but active is treated as resumable, so the toggle below needs just two cases.
  const isActive = autopilot.status === 'active'
  return {
    id: 'context-autopilot',
    heading: <ContextHeading label={t(($) => $.context.current_autopilot)} subject={title} />,
    commands: commandsOf([
      isActive && {
        id: 'autopilot-run-now',
        label: t(($) => $.autopilot.run_now),
        icon: Play,
        keywords: ['run', 'trigger', 'now', '运行', '触发'],
        run: () => void runNow(id),
        primary: true,
      },
      {
        id: 'autopilot-toggle',
        label: isActive ? t(($) => $.autopilot.pause) : t(($) => $.autopilot.resume),
        icon: isActive ? Pause : Play,
        keywords: ['pause', 'resume', 'enable', 'disable', '暂停', '启用'],
        // `setStatus` takes a list, so the single autopilot is wrapped. The new status is the
        // opposite of the one rendered: active becomes paused, and another status becomes active.
        run: () => void setStatus([autopilot], isActive ? 'paused' : 'active'),
        primary: true,
      },
    ]),
  }
}

/**
 * Archive is offered for each item, mark unread only for one that has been read. Both commands
 * also carry the user's shortcut for the same action, for the palette to use.
 */
export function useInboxCommandGroup(context: ContextOf<'inbox'> | undefined): PaletteCommandGroup | null {
  const { t } = useT('search')
  const item = context?.item
  if (!item) return null
  return {
    id: 'context-inbox',
    heading: <ContextHeading label={t(($) => $.context.inbox)} detail={item.title} />,
    commands: commandsOf([
      {
        id: 'inbox-archive',
        label: t(($) => $.inbox.archive),
        icon: Archive,
        keywords: ['archive', 'done', '归档'],
        shortcut: getShortcut('archiveInboxItem'),
        // Archiving is delegated to the function in the context, so the code that registered the
        // item decides what else happens. Marking as unread works the same way.
        run: () => context.archive(item.id),
        primary: true,
      },
      item.read && {
        id: 'inbox-mark-unread',
        label: t(($) => $.inbox.mark_unread),
        icon: MailOpen,
        keywords: ['unread', '未读'],
        shortcut: getShortcut('markInboxUnread'),
        run: () => context.markUnread(item.id),
        primary: true,
      },
    ]),
  }
}

/**
 * The link command does not change the project itself. It passes the session and `changeProject`
 * to the page, which calls the function once a project is picked.
 */
export function useChatCommandGroup(context: ContextOf<'chat'> | undefined): PaletteCommandGroup | null {
  const { t } = useT('search')
  const titleOf = useChatTitle()
  const { mutate: setPinned } = useSetChatSessionPinned()
  // Comes after the hooks for the same reason as in the other groups. Archived chats can't be
  // linked, pinned or archived from here.
  if (!context || context.session.status === 'archived') return null

  const { session, changeProject, archive } = context
  const title = titleOf(session)
  // Turns a missing flag into false, so the first toggle sends `pinned: true`.
  const isPinned = session.pinned === true
  return {
    id: 'context-chat',
    heading: <ContextHeading label={t(($) => $.context.current_chat)} detail={title} />,
    commands: [
      {
        id: 'chat-link-project',
        label: t(($) => $.chat.link_project),
        icon: FolderInput,
        keywords: ['project', 'context', '项目', '关联'],
        page: { type: 'chat-project', session, changeProject },
        crumb: title,
        primary: true,
      },
      {
        id: 'chat-pin',
        label: isPinned ? t(($) => $.chat.unpin) : t(($) => $.chat.pin),
        icon: isPinned ? PinOff : Pin,
        keywords: ['pin', '固定'],
        // Sends the wanted state instead of a request to toggle.
        run: () => setPinned({ sessionId: session.id, pinned: !isPinned }),
        primary: true,
      },
      {
        id: 'chat-archive',
        label: t(($) => $.chat.archive),
        icon: Archive,
        keywords: ['archive', '归档'],
        run: () => archive(session),
        primary: true,
      },
    ],
  }
}
