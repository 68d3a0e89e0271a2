import { isTextLike } from '@quorvel/core/attachments/preview-kind.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { OpenCall, WorkspaceCall } from '../engine/call.ts'
import { canSee, membershipOf, sightOf } from '../engine/people.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { inWorkspace, open, withUser } from '../engine/routes.ts'
import { isSignature } from '../engine/tokens.ts'
import {
  bindFiles,
  filesOf,
  findFile,
  insertFile,
  publicAddress,
  showFile,
  thumbnailWidth,
  type StoredFile,
} from '../files/files.ts'
import { shrinkPng } from '../files/png.ts'
import { comments, findComment } from '../issues/comment.ts'
import { findIssue, issues } from '../issues/issue.ts'

const largest = 100 * 1024 * 1024
const largestPreview = 512 * 1024

async function upload(call: WorkspaceCall) {
  const { store, workspace, userId, request } = call
  const form = await request?.formData().catch(() => undefined)
  const file = form?.get('file')
  if (!(file instanceof File)) return refuse(400, 'The upload has no file.', { code: 'invalid_upload' })
  if (file.size > largest) return refuse(413, 'This file is too large. 100 MB is the most.', { code: 'file_too_large' })
  const textOf = (name: string) => {
    const value = form?.get(name)
    return typeof value === 'string' && value ? value : undefined
  }
  const bytes = new Uint8Array(await file.arrayBuffer())
  return store.commit(() => {
    const commentId = textOf('comment_id')
    const issueId = commentId ? findComment(call, commentId).issue.id : textOf('issue_id')
    const issue = issueId === undefined ? undefined : findIssue(call, issueId)
    const chatSessionId = textOf('chat_session_id')
    const { id } = insertFile(store, {
      ownerId: userId,
      workspaceId: workspace.id,
      chatSessionId,
      filename: file.name,
      contentType: file.type,
      bytes,
    })
    if (issue) bindFiles(call, issue, [id], commentId)
    const stored = findFile(store, id)
    if (!stored) return gone('file')
    // A file for neither an issue nor a chat can be an avatar, which browsers load without the session's token.
    return { ...showFile(store, stored), ...(!issue && !chatSessionId && { url: publicAddress(store, id) }) }
  })
}

/** Adds the comment with which the file was uploaded, as the issue's list of files shows it. */
function withItsComment({ store }: WorkspaceCall, file: StoredFile): FileAttachment {
  const comment = file.comment_id ? comments.find(store, file.comment_id) : undefined
  return {
    ...showFile(store, file),
    ...(comment && {
      comment_author_type: comment.author_type,
      comment_author_id: comment.author_id,
      comment_created_at: comment.created_at,
    }),
  }
}

/** Returns the file of a signed URL. The signature replaces the session. */
function signedFor({ store, params, query }: OpenCall): StoredFile {
  const expires = query.get('exp') ?? ''
  const isGood =
    Number(expires) * 1000 > Date.parse(store.now()) &&
    isSignature(store, `${params['id']} ${expires}`, query.get('sig') ?? '')
  const file = findFile(store, params['id'] ?? '')
  return isGood && file
    ? file
    : refuse(403, 'This address has expired. Open the file again.', { code: 'address_expired' })
}

function readable(call: OpenCall): StoredFile {
  const { store, params } = call
  const file = findFile(store, params['id'] ?? '')
  const { user } = withUser(call)
  const role = file && membershipOf(store, file.workspace_id, user.id)?.role
  const issue = file?.issue_id ? issues.find(store, file.issue_id) : undefined
  // Files of a chat are only visible to its owner.
  const isShown = issue
    ? canSee(sightOf(store, file?.workspace_id ?? '', user.id, role ?? 'guest'), issue.project_id)
    : !file?.chat_session_id
  const isSeen = file && role && (file.owner_id === user.id || isShown)
  return isSeen ? file : gone('file')
}

const bytesOf = ({ store }: OpenCall, { id }: StoredFile) =>
  Buffer.from(store.db.get<{ bytes: Uint8Array }>('SELECT bytes FROM files WHERE id = ?', [id])?.bytes ?? [])

function send(call: OpenCall, file: StoredFile): Response {
  const bytes = bytesOf(call, file)
  const range = /^bytes=(\d+)-(\d*)$/.exec(call.request?.headers.get('range') ?? '')
  const start = range ? Number(range[1]) : 0
  const end = range?.[2] ? Math.min(Number(range[2]), bytes.length - 1) : bytes.length - 1
  const place = call.query.get('attachment') ? 'attachment' : 'inline'
  return new Response(range ? bytes.subarray(start, end + 1) : bytes, {
    status: range ? 206 : 200,
    headers: {
      'Content-Type': file.content_type,
      'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(file.filename)}`,
      'Accept-Ranges': 'bytes',
      ...(range && { 'Content-Range': `bytes ${start}-${end}/${bytes.length}` }),
      // Prevents browsers from running an uploaded file as a page or script of this server.
      'X-Content-Type-Options': 'nosniff',
      ...(/html|svg|xml/.test(file.content_type) && {
        'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'; img-src data:",
      }),
    },
  })
}

/** Sends a smaller version of a PNG image, or the original for any other format. */
function sendThumbnail(call: OpenCall): Response {
  const file = readable(call)
  const small = shrinkPng(bytesOf(call, file), thumbnailWidth)
  return small ? new Response(new Uint8Array(small), { headers: { 'Content-Type': 'image/png' } }) : send(call, file)
}

export const attachmentRoutes = [
  inWorkspace('POST /api/upload-file', upload),
  inWorkspace('GET /api/issues/:id/attachments', (call) =>
    filesOf(call.store, 'issue_id', findIssue(call, call.params['id'] ?? '').id).map((file) =>
      withItsComment(call, file),
    ),
  ),
  open('GET /api/attachments/:id', (call) => showFile(call.store, readable(call))),
  open('GET /api/attachments/:id/download', (call) => send(call, readable(call))),
  open('GET /api/attachments/:id/signed-download', (call) => send(call, signedFor(call))),
  open('GET /api/attachments/:id/thumbnail', sendThumbnail),
  open('GET /api/attachments/:id/content', (call) => {
    const file = readable(call)
    if (!isTextLike(file.content_type, file.filename))
      return refuse(415, 'There is no preview for this kind of file.', { code: 'preview_unsupported' })
    if (file.size_bytes > largestPreview)
      return refuse(413, 'This file is too long for a preview. Download it instead.', { code: 'preview_too_large' })
    return new Response(bytesOf(call, file), {
      headers: { 'Content-Type': 'text/plain; charset=utf-8', 'X-Original-Content-Type': file.content_type },
    })
  }),
]
