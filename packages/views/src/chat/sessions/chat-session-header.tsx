import { useDeleteChatSession, useSetChatSessionArchived } from '@quorvel/core/chat/chat-mutations.ts'
import { useChatWakeups } from '@quorvel/core/chat/chat-side-records.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { Archive, ArchiveRestore, Ellipsis, Pencil, Settings, Trash2 } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { BreadcrumbHeader } from '../../layout/breadcrumb-header.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { ChatWakeupHeaderButton } from '../wakeups/chat-wakeup-header-button.tsx'
import { focusComposer } from '../window/write-in-composer.ts'
import { MAX_CHAT_TITLE_LENGTH, useChatTitle, useRenameChat } from './chat-title.ts'

interface ChatSessionHeaderProps {
  session: ChatSession
  agent: Agent | undefined
  /** Archives the chat. If it is omitted, the chat is archived and stays open. */
  onArchive?: ((session: ChatSession) => void) | undefined
  leading?: ReactNode
}

/** The header of a conversation on the chat page. */
export function ChatSessionHeader({ session, agent, onArchive, leading }: ChatSessionHeaderProps) {
  const { t } = useT('chat')
  const { t: common } = useT('common')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const wakeups = useChatWakeups(session.id)
  const title = useChatTitle()(session)
  const rename = useRenameChat()
  const { mutate: setArchived } = useSetChatSessionArchived()
  const { mutate: deleteSession } = useDeleteChatSession()
  const setActiveSession = useChatStore((state) => state.setActiveSession)

  const [isRenaming, setRenaming] = useState(false)
  const [isConfirmingDelete, setConfirmingDelete] = useState(false)
  const [shownId, setShownId] = useState(session.id)
  if (shownId !== session.id) {
    setShownId(session.id)
    setRenaming(false)
    setConfirmingDelete(false)
  }

  const segments = agent
    ? [
        {
          href: paths.agentDetail(agent.id),
          className: 'max-w-48 shrink',
          label: (
            <span className="flex min-w-0 items-center gap-1.5">
              <ActorAvatar actorType="agent" actorId={agent.id} size="sm" showStatusDot profileLink={false} />
              <span className="truncate">{agent.name}</span>
            </span>
          ),
        },
      ]
    : []
  const leaf = isRenaming ? (
    <TitleField
      key={session.id}
      title={session.title}
      onEnd={(typed) => {
        setRenaming(false)
        if (typed !== undefined) rename(session, typed)
      }}
    />
  ) : (
    <TooltipHint label={t(($) => $.header.rename)} side="bottom">
      <button
        type="button"
        className="min-w-0 truncate rounded-xs text-title-sm text-foreground"
        onClick={() => setRenaming(true)}
      >
        {title}
      </button>
    </TooltipHint>
  )
  const isArchived = session.status === 'archived'
  return (
    <>
      <BreadcrumbHeader
        leading={leading}
        segments={segments}
        leaf={leaf}
        actions={
          <>
            <ChatWakeupHeaderButton sessionId={session.id} wakeups={wakeups} />
            <DropdownMenu>
              <DropdownMenuTrigger render={<IconButton label={common(($) => $.more_actions)} tooltipSide="bottom" />}>
                <Ellipsis size={16} />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                <DropdownMenuItem onClick={() => setRenaming(true)}>
                  <Pencil />
                  {t(($) => $.header.rename)}
                </DropdownMenuItem>
                {agent && (
                  <DropdownMenuItem onClick={() => push(`${paths.agentDetail(agent.id)}?view=general`)}>
                    <Settings />
                    {t(($) => $.header.agent_settings)}
                  </DropdownMenuItem>
                )}
                <DropdownMenuSeparator />
                {isArchived ? (
                  <>
                    <DropdownMenuItem onClick={() => setArchived({ sessionId: session.id, archived: false })}>
                      <ArchiveRestore />
                      {t(($) => $.header.unarchive)}
                    </DropdownMenuItem>
                    <DropdownMenuItem variant="destructive" onClick={() => setConfirmingDelete(true)}>
                      <Trash2 />
                      {t(($) => $.header.delete)}
                    </DropdownMenuItem>
                  </>
                ) : (
                  <DropdownMenuItem
                    onClick={() =>
                      onArchive ? onArchive(session) : setArchived({ sessionId: session.id, archived: true })
                    }
                  >
                    <Archive />
                    {t(($) => $.header.archive)}
                  </DropdownMenuItem>
                )}
              </DropdownMenuContent>
            </DropdownMenu>
          </>
        }
      />
      <Confirm
        open={isConfirmingDelete}
        onOpenChange={setConfirmingDelete}
        title={t(($) => $.session_history.delete_dialog.title)}
        description={title}
        cancelLabel={t(($) => $.session_history.delete_dialog.cancel)}
        confirmLabel={t(($) => $.session_history.delete_dialog.confirm)}
        destructive
        onConfirm={() => {
          setActiveSession(null)
          deleteSession(session.id)
        }}
      />
    </>
  )
}

interface TitleFieldProps {
  title: string
  /** Called with the typed title, or without one if the edit was cancelled. */
  onEnd: (typed?: string) => void
}

function TitleField({ title, onEnd }: TitleFieldProps) {
  const { t } = useT('chat')
  // If nothing was typed, a colleague's rename in the meantime must not be undone.
  const [first] = useState(title)
  const isComposing = useRef(false)
  /** Set while a blur during a composition waits for the composed text. */
  const blurTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const isDone = useRef(false)
  useEffect(() => () => clearTimeout(blurTimer.current), [])
  const end = (typed?: string) => {
    clearTimeout(blurTimer.current)
    // `onEnd` removes the focused field. That causes a blur event, which calls this function again.
    if (isDone.current) return
    isDone.current = true
    onEnd(typed === first ? undefined : typed)
  }
  return (
    <input
      ref={focusOnMount}
      defaultValue={first}
      maxLength={MAX_CHAT_TITLE_LENGTH}
      aria-label={t(($) => $.header.rename)}
      className="h-7 w-80 min-w-0 rounded-xs bg-surface px-1.5 text-title-sm text-foreground outline-2 -outline-offset-1 outline-ring"
      onKeyDown={(event) => {
        if (isImeComposing(event.nativeEvent) || isComposing.current) return
        if (event.key === 'Enter') end(event.currentTarget.value)
        else if (event.key === 'Escape') end()
        else return
        event.preventDefault()
        focusComposer()
      }}
      onCompositionStart={() => {
        isComposing.current = true
      }}
      onCompositionEnd={(event) => {
        isComposing.current = false
        if (blurTimer.current !== undefined) end(event.currentTarget.value)
      }}
      onBlur={(event) => {
        const { value } = event.currentTarget
        // While an input method is composing text, the final text can arrive right after the blur event. If it doesn't, the edit is
        // cancelled.
        if (isComposing.current) blurTimer.current = setTimeout(() => end())
        else end(value)
      }}
    />
  )
}
