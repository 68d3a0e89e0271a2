import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { Call } from '../engine/call.ts'
import { refuse } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import { signature } from '../engine/tokens.ts'
import { tell } from '../engine/write.ts'
import type { StoredIssue } from '../issues/issue.ts'

export interface StoredFile {
  id: string
  workspace_id: string
  owner_id: string
  issue_id: string | null
  comment_id: string | null
  chat_session_id: string | null
  filename: string
  content_type: string
  size_bytes: number
  created_at: string
}
const columns =
  'id, workspace_id, owner_id, issue_id, comment_id, chat_session_id, filename, content_type, size_bytes, created_at'

export const findFile = (store: Store, id: string): StoredFile | undefined =>
  store.db.get<StoredFile>(`SELECT ${columns} FROM files WHERE id = ?`, [id])

export const filesOf = (store: Store, owner: 'issue_id' | 'comment_id', id: string): StoredFile[] =>
  store.db.all<StoredFile>(`SELECT ${columns} FROM files WHERE ${owner} = ? ORDER BY created_at, id`, [id])

const lifetime = 60 * 60 * 1000

/** Pictures and players cannot send a session along, so these addresses carry a right of their own for an hour. */
export function showFile(
  store: Store,
  file: StoredFile,
): FileAttachment & { markdown_url: string; attachment_download_url: string } {
  const { id, filename, content_type, size_bytes, created_at } = file
  const stable = `/api/attachments/${id}/download`
  const expires = Date.parse(store.now()) + lifetime
  const signed = `${store.baseUrl}${stable}?Expires=${expires}&Signature=${signature(store, `${id} ${expires}`)}`
  return {
    id,
    filename,
    content_type,
    size_bytes,
    created_at,
    url: stable,
    download_url: signed,
    markdown_url: stable,
    attachment_download_url: `${signed}&attachment=1`,
  }
}

/** What was uploaded before it was sent belongs to what it was sent with from now on. */
export function bindFiles(call: Call, issue: StoredIssue, fileIds: string[] = [], commentId?: string): void {
  const { store, workspace, userId } = call
  if (fileIds.length === 0) return
  for (const id of fileIds) {
    const file = findFile(store, id)
    if (file?.workspace_id !== workspace.id || (file.owner_id !== userId && file.issue_id !== issue.id))
      refuse(422, 'This file does not exist any more. Attach it again.', { code: 'unknown_attachment' })
    store.db.run('UPDATE files SET issue_id = ?, comment_id = coalesce(?, comment_id) WHERE id = ?', [
      issue.id,
      commentId ?? null,
      id,
    ])
  }
  tell(call, [{ type: 'issue_attachments:changed', payload: { issue_id: issue.id }, projectId: issue.project_id }])
}
