import { z } from 'zod'
import { generateUUID } from '../../lib/generate-uuid.ts'
import { createLogger } from '../../logger.ts'
import type { ActorType } from '../../types/actor.ts'
import type { FileAttachment } from '../../types/comment.ts'
import { ApiError, hasStatus } from '../api-error.ts'
import type { Http } from '../http.ts'
import { overNetwork } from '../wordless-failure.ts'
import { maybe, record, text, word } from './fields.ts'
import { bodyOf, callsOf, orElse, orFail, postForm } from './shapes.ts'

export const AttachmentResponseSchema: z.ZodType<FileAttachment> = record({
  id: z.string(),
  filename: text,
  url: text,
  workspace_id: maybe(z.string()),
  content_type: maybe(z.string()),
  size_bytes: maybe(z.number()),
  download_url: maybe(z.string()),
  attachment_download_url: maybe(z.string()),
  markdown_url: maybe(z.string()),
  thumbnail_url: maybe(z.string()),
  width: maybe(z.number()),
  height: maybe(z.number()),
  uploader_type: maybe(z.string()),
  uploader_id: maybe(z.string()),
  created_at: maybe(z.string()),
  comment_id: maybe(z.string()),
  comment_author_type: maybe(word<ActorType>()),
  comment_author_id: maybe(z.string()),
  comment_created_at: maybe(z.string()),
})
const attachment = orFail(AttachmentResponseSchema, 'Invalid attachment response')

const blobOf = async (response: Promise<Response>): Promise<Blob> => overNetwork((await response).blob())

/** The file is too long for a preview. */
export class PreviewTooLargeError extends Error {
  override readonly name = 'PreviewTooLargeError'
}

/** The file isn't text. */
export class PreviewUnsupportedError extends Error {
  override readonly name = 'PreviewUnsupportedError'
}

export interface AttachmentText {
  text: string
  /** The file's own type. The response itself is always sent as plain text. */
  originalContentType: string
}

/** The record that a file is attached to. */
export interface UploadTarget {
  issueId?: string
  commentId?: string
  chatSessionId?: string
}

/** Set this if the file may belong to another workspace than the current one. */
interface OfWorkspace {
  workspaceId?: string
}
const ofWorkspace = ({ workspaceId }: OfWorkspace = {}): Record<string, string> =>
  workspaceId ? { 'X-Workspace-ID': workspaceId } : {}

const logger = createLogger('api')

export function attachmentsEndpoints(http: Http) {
  const { open, read } = callsOf(http)
  return {
    uploadFile: async (file: File, target: UploadTarget = {}, signal?: AbortSignal): Promise<FileAttachment> => {
      const form = new FormData()
      form.append('file', file)
      if (target.issueId) form.append('issue_id', target.issueId)
      if (target.commentId) form.append('comment_id', target.commentId)
      if (target.chatSessionId) form.append('chat_session_id', target.chatSessionId)

      const rid = generateUUID()
      const started = performance.now()
      logger.info('→ POST /api/upload-file', { rid })
      const response = await postForm(http, '/api/upload-file', form, signal)
      const about = { rid, duration: `${Math.round(performance.now() - started)}ms` }
      if (!response.ok) {
        const { message, body } = await http.parseErrorBody(response, `Upload failed: ${response.status}`)
        logger.error(`← ${response.status} /api/upload-file`, { ...about, error: message })
        throw new ApiError(message, response.status, response.statusText, body)
      }
      logger.info(`← ${response.status} /api/upload-file`, about)

      const uploaded = orElse(AttachmentResponseSchema, { id: '' })(await bodyOf(response), 'POST /api/upload-file')
      // Nothing can refer to a file without an id, so it would silently be missing from the comment or issue.
      if (!uploaded.id) throw new Error('Upload failed: the server did not confirm the file')
      return uploaded
    },

    /** Fetches an attachment's record with newly signed download URLs. */
    getAttachment: (id: string, options?: OfWorkspace) =>
      read('GET /api/attachments/:id', attachment, { id, headers: ofWorkspace(options) }),

    /** Fetches the record of a file that is known only from a link in a text. */
    getAttachmentForDownload: (id: string) => read('GET /api/attachments/:id', attachment, { id }),

    getAttachmentTextContent: async (id: string, options?: OfWorkspace): Promise<AttachmentText> => {
      const request = { id, headers: ofWorkspace(options) }
      const response = await open('GET /api/attachments/:id/content', request).catch((error: unknown) => {
        if (hasStatus(error, 413)) throw new PreviewTooLargeError(error.message)
        if (hasStatus(error, 415)) throw new PreviewUnsupportedError(error.message)
        throw error
      })
      return {
        text: await overNetwork(response.text()),
        originalContentType: response.headers.get('X-Original-Content-Type') ?? '',
      }
    },

    getAttachmentBlob: (id: string, signal?: AbortSignal) =>
      blobOf(open('GET /api/attachments/:id/download', { id, signal })),

    /** Downloads an image as it was uploaded. The normal download may be a smaller version. */
    getAttachmentOriginalBlob: (id: string) =>
      blobOf(open('GET /api/attachments/:id/download', { id, query: { original: 1 } })),

    getAttachmentThumbnailBlob: (id: string, signal?: AbortSignal) =>
      blobOf(open('GET /api/attachments/:id/thumbnail', { id, signal })),
  }
}
