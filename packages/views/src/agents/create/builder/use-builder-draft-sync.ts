import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { saveBuilderDraft } from '@quorvel/core/agents/builder/builder-sessions.ts'
import {
  fromStoredAgentDraft,
  readStoredAgentDraft,
  storedAgentDraftsEqual,
  toStoredAgentDraft,
  type StoredAgentDraft,
} from '@quorvel/core/agents/builder/stored-agent-draft.ts'
import type { AgentBuilderSession } from '@quorvel/core/api/endpoints/agent-builder.ts'
import { registerPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

const logger = createLogger('agent-builder')

const AUTOSAVE_DELAY_MS = 600

interface BuilderDraftSyncOptions {
  sessionId: string
  /** Undefined while the chat is loading or if loading has failed. Null if the server doesn't list it. */
  session: AgentBuilderSession | null | undefined
  draft: AgentDraft
  setDraft: (draft: AgentDraft) => void
}

/**
 * Saves the form of a new agent with its chat on the server. Nothing is saved until the stored draft was restored,
 * because the empty form would overwrite it. The id of the last applied reply is saved too, so that the reply isn't
 * applied again over later edits.
 */
export function useBuilderDraftSync({ sessionId, session, draft, setDraft }: BuilderDraftSyncOptions) {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const [restored, setRestored] = useState(false)
  const [stored, setStored] = useState<StoredAgentDraft>()
  const [appliedMessageId, setAppliedMessageId] = useState<string | null>(null)
  const [dismissedMessageId, setDismissedMessageId] = useState<string | null>(null)
  if (session !== undefined && !restored) {
    setRestored(true)
    const held = readStoredAgentDraft(session?.draft)
    if (session && held) {
      setStored(held)
      setAppliedMessageId(held.applied_message_id)
      setDismissedMessageId(held.dismissed_message_id ?? null)
      setDraft(fromStoredAgentDraft(held, session.runtime_id))
    }
  }

  /**
   * The last saved draft. Undefined before the first save. Null after a failed one, so that the next change is always
   * saved.
   */
  const lastSaved = useRef<StoredAgentDraft | null>(undefined)
  const pending = useRef<StoredAgentDraft>(undefined)
  const save = useEffectEvent(async (value: StoredAgentDraft) => {
    lastSaved.current = value
    pending.current = undefined
    try {
      await saveBuilderDraft(client, ws, sessionId, value)
    } catch (error) {
      logger.warn('the draft could not be saved', { sessionId, error })
      lastSaved.current = null
      // Keeps the draft, so that it is sent again when the user leaves the page. A newer draft has priority.
      pending.current ??= value
    }
  })
  useEffect(() => {
    if (!restored) return undefined
    const value = toStoredAgentDraft(draft, appliedMessageId, dismissedMessageId)
    const held = lastSaved.current === undefined ? stored : lastSaved.current
    if (held && storedAgentDraftsEqual(value, held)) {
      pending.current = undefined
      return undefined
    }
    pending.current = value
    const timer = setTimeout(() => void save(value), AUTOSAVE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [restored, stored, draft, appliedMessageId, dismissedMessageId])
  const saveLast = useEffectEvent(() => {
    if (pending.current) void save(pending.current)
  })
  useEffect(() => {
    const unregister = registerPendingText(() => saveLast())
    return () => {
      unregister()
      saveLast()
    }
  }, [])

  return {
    restored,
    appliedMessageId,
    markApplied: setAppliedMessageId,
    dismissedMessageId,
    markDismissed: setDismissedMessageId,
    /** Discards unsaved changes. Call it after the chat was deleted. */
    forgetPending: () => {
      pending.current = undefined
    },
  }
}
