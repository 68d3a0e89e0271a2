/*
 * Offers the user a way back into unfinished chats about new agents. A banner shows how many there
 * are; a click resumes the chat directly if there is one and opens a dialog to pick from if there
 * are more. Each entry in the dialog takes its title and preview from the draft stored with the
 * session.
 */
import { readStoredAgentDraft } from '@quorvel/core/agents/builder/stored-agent-draft.ts'
import type { AgentBuilderSession } from '@quorvel/core/api/endpoints/agent-builder.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { ChevronRight, MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { firstLine } from '../../../runs/transcript/trace-event-text.ts'

interface UnfinishedDraftsBannerProps {
  /**
   * Shown in the given order; nothing here sorts or filters them.
   */
  sessions: readonly AgentBuilderSession[]
  onResume: (sessionId: string) => void
}

/** A banner with the chats about new agents that the user hasn't finished. */
export function UnfinishedDraftsBanner({ sessions, onResume }: UnfinishedDraftsBannerProps) {
  const { t } = useT('agents')
  const [isOpen, setOpen] = useState(false)
  // `first` is undefined for an empty list, and the banner then renders nothing. `others` only
  // decides between resuming at once and opening the dialog, which lists all sessions, including
  // the first.
  const [first, ...others] = sessions
  if (!first) return null
  return (
    <>
      <button
        type="button"
        onClick={() => (others.length === 0 ? onResume(first.session_id) : setOpen(true))}
        className="flex w-full items-center gap-2.5 rounded-card border border-surface-border bg-surface px-3.5 py-2.5 text-left hover:bg-surface-hover"
      >
        <MessageCircle size={16} aria-hidden className="flex-none text-muted-foreground" />
        <span className="min-w-0 flex-1">{t(($) => $.creation_studio.drafts.banner, { count: sessions.length })}</span>
        <ChevronRight size={16} aria-hidden className="flex-none text-muted-foreground" />
      </button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{t(($) => $.creation_studio.drafts.title)}</DialogTitle>
            <DialogDescription>{t(($) => $.creation_studio.drafts.pick_hint)}</DialogDescription>
          </DialogHeader>
          <ul className="-mx-2 max-h-80 overflow-y-auto">
            {sessions.map((session) => (
              <li key={session.session_id}>
                <DraftEntry
                  session={session}
                  onClick={() => {
                    // Closes the dialog itself, since `onResume` only gets the id and the banner
                    // may stay mounted.
                    setOpen(false)
                    onResume(session.session_id)
                  }}
                />
              </li>
            ))}
          </ul>
        </DialogContent>
      </Dialog>
    </>
  )
}

function DraftEntry({ session, onClick }: { session: AgentBuilderSession; onClick: () => void }) {
  const { t } = useT('agents')
  const timeAgo = useTimeAgo()
  // May be nullish, so each field below has a fallback and the entry can still be clicked.
  const draft = readStoredAgentDraft(session.draft)
  // Only the first line of the name is used. If it is empty, the entry shows the text for untitled
  // drafts.
  const draftTitle = firstLine(draft?.name ?? '')
  // `||` also skips an empty description: with "" and the instructions "Sort new issues", the
  // preview shows the instructions. If both are empty, there is no preview.
  const draftPreview = (draft?.description || draft?.instructions || '').trim()
  return (
    <button type="button" onClick={onClick} className="w-full rounded-sm px-2 py-2 text-left hover:bg-surface-hover">
      <span className="flex items-baseline gap-2">
        <span className="min-w-0 flex-1 truncate font-medium">
          {draftTitle || t(($) => $.creation_studio.drafts.untitled)}
        </span>
        {session.last_message_at && (
          <time dateTime={session.last_message_at} className="flex-none text-caption text-faint-foreground">
            {timeAgo(session.last_message_at)}
          </time>
        )}
      </span>
      {draftPreview && (
        <span className="line-clamp-2 text-label font-normal text-muted-foreground">{draftPreview}</span>
      )}
    </button>
  )
}
