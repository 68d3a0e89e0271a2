import { type IssueTextField, useIssueTextDraftStore } from '@quorvel/core/drafts/issue-text-draft-store.ts'
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { readEntry } from '@quorvel/core/cache/entries.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import type { UpdateIssueFields } from '../use-update-issue-fields.ts'
import { claimText, isTextClaimed } from './text-claims.ts'
import { type TextDraft, TextSaves } from './text-saves.ts'

/** They outlive a page that is left while it still saves, and the same page opened again goes on with them. */
const running = new WeakMap<QueryClient, Map<string, TextSaves>>()

function savesOf(cache: QueryClient, ws: string, issueId: string, field: IssueTextField, update: UpdateIssueFields) {
  const held = running.get(cache) ?? new Map<string, TextSaves>()
  running.set(cache, held)
  const key = `${field}:${issueId}`
  const known = held.get(key)
  if (known) return known

  const drafts = useIssueTextDraftStore.getState()
  const textOf = (issue: Issue | undefined) => issue?.[field] ?? ''
  let release: (() => void) | undefined
  const saves = new TextSaves({
    read: () => textOf(readEntry(cache, issueKeys.detail(ws, issueId)) as Issue | undefined),
    send: (draft) =>
      new Promise((resolve, reject) => {
        update(fieldsOf(field, draft), { onSuccess: (saved) => resolve(textOf(saved)), onError: reject })
      }),
    remember(draft) {
      if (draft) {
        release ??= claimText(key)
        drafts.keep(issueId, field, { text: draft.text, base: draft.base })
      } else {
        drafts.drop(issueId, field)
        release?.()
        release = undefined
      }
    },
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

/** How the title or the description of an issue is saved. `onResume` gets words that an earlier page could not save. */
export function useTextSaves(
  issue: Issue,
  field: IssueTextField,
  update: UpdateIssueFields,
  onResume?: (text: string) => void,
) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const [saves] = useState(() => savesOf(cache, ws, issue.id, field, update))
  const state = useSyncExternalStore(saves.subscribe, saves.getState)
  const look = useEffectEvent((_text: unknown, _unsaved: unknown) => saves.look())
  const text = issue[field]
  useEffect(() => look(text, state.unsaved), [text, state.unsaved])

  const findDraft = useEffectEvent(async (isHere: () => boolean) => {
    const draft = useIssueTextDraftStore.getState().read(issue.id, field)
    const isOwn = () => saves.getState().unsaved !== null
    if (!draft || isOwn() || (await isTextClaimed(`${field}:${issue.id}`)) || !isHere() || isOwn()) return
    saves.resume(draft)
    onResume?.(draft.text)
  })
  useEffect(() => {
    let isHere = true
    void findDraft(() => isHere)
    return () => {
      isHere = false
    }
  }, [])
  return { saves, ...state }
}
