import {
  type IssueTextField,
  issueTextKey,
  useIssueTextDraftStore,
} from '@quorvel/core/drafts/issue-text-draft-store.ts'
import { IssueTextKeeper } from '@quorvel/core/drafts/issue-text-keeper.ts'
import { isTextClaimed } from '@quorvel/core/drafts/text-claims.ts'
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { readEntry } from '@quorvel/core/cache/entries.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useWS } from '@quorvel/core/realtime/ws-context.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import type { UpdateIssueFields } from '../use-update-issue-fields.ts'
import { type TextDraft, TextSaves } from './text-saves.ts'

/** Module state, because a save can outlive its page. When the page opens again, it continues with the same entry. */
const running = new WeakMap<QueryClient, Map<string, TextSaves>>()

function savesOf(cache: QueryClient, ws: string, issueId: string, field: IssueTextField, update: UpdateIssueFields) {
  const held = running.get(cache) ?? new Map<string, TextSaves>()
  running.set(cache, held)
  const key = issueTextKey(issueId, field)
  const known = held.get(key)
  if (known) return known

  const keeper = new IssueTextKeeper(issueId, field)
  const textOf = (issue: Issue | undefined) => issue?.[field] ?? ''
  const saves = new TextSaves({
    read: () => textOf(readEntry(cache, issueKeys.detail(ws, issueId)) as Issue | undefined),
    send: (draft) =>
      new Promise((resolve, reject) => {
        update(fieldsOf(field, draft), { onSuccess: (saved) => resolve(textOf(saved)), onError: reject })
      }),
    remember: (draft) => (draft ? keeper.keep(draft) : keeper.drop()),
  })
  held.set(key, saves)
  return saves
}

const fieldsOf = (field: IssueTextField, { text, base, attachmentIds = [] }: TextDraft): IssueUpdate =>
  field === 'title'
    ? { title: text, title_base: base }
    : {
        description: text,
        description_base: base,
        ...(attachmentIds.length > 0 && { attachment_ids: [...attachmentIds] }),
      }

/** Saves the title or description of an issue. Starts with text that an earlier page couldn't save. */
export function useTextSaves(issue: Issue, field: IssueTextField, update: UpdateIssueFields) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const [saves] = useState(() => savesOf(cache, ws, issue.id, field, update))
  const state = useSyncExternalStore(saves.subscribe, saves.getState)
  const look = useEffectEvent((_text: unknown, _unsaved: unknown) => saves.look())
  const text = issue[field]
  useEffect(() => look(text, state.unsaved), [text, state.unsaved])

  const findDraft = () =>
    saves.getState().unsaved === null ? useIssueTextDraftStore.getState().read(issue.id, field) : undefined
  const [isReady, setReady] = useState(() => !findDraft())
  /** Saves a stored draft, unless another window is editing the text. That window saves the draft itself. */
  const resume = async () => {
    const isClaimed = findDraft() !== undefined && (await isTextClaimed(issueTextKey(issue.id, field)))
    const draft = findDraft()
    if (draft && !isClaimed) saves.add(draft)
  }
  const resumeFirst = useEffectEvent(resume)
  useEffect(() => {
    let isMounted = true
    void resumeFirst().then(() => isMounted && setReady(true))
    return () => {
      isMounted = false
    }
  }, [])

  const { onReconnect } = useWS()
  // Never unsubscribed, so that text is also saved after the page was left. The connection removes its listeners when it ends.
  useEffect(() => void onReconnect(saves.retry), [onReconnect, saves])
  /** `isReady` is false until stored drafts have been checked, because an editor must start with the unsaved text. */
  return { saves, isReady, resume, ...state }
}
