import type { UploadTarget } from '../api/endpoints/attachments.ts'
import { createLogger } from '../logger.ts'

const logger = createLogger('drafts.upload-coordinator')

/** Uploads outlive the composer that began them: closing a dialog must not lose a file. */
const running = new Map<string, AbortController>()

export type UploadOutcome<Attachment> = { clientUploadId: string } & (
  | { status: 'uploaded'; attachment: Attachment }
  | { status: 'failed'; error: Error }
)

interface Upload<Attachment> {
  /** Unique, minted by the caller. */
  clientUploadId: string
  file: File
  api: { uploadFile(file: File, context: UploadTarget, signal: AbortSignal): Promise<Attachment> }
  /** What the file will belong to, as far as that exists already. */
  ctx?: UploadTarget
  /**
   * Told once, unless the upload is aborted. The draft may have been sent or cleared since: look whether it still waits for this
   * upload before writing into it.
   */
  onSettled: (outcome: UploadOutcome<Attachment>) => void
}

export function startUpload<Attachment>({ clientUploadId, file, api, ctx = {}, onSettled }: Upload<Attachment>): void {
  const controller = new AbortController()
  running.set(clientUploadId, controller)

  const send = async (): Promise<UploadOutcome<Attachment> | undefined> => {
    try {
      const attachment = await api.uploadFile(file, ctx, controller.signal)
      return { clientUploadId, status: 'uploaded', attachment }
    } catch (thrown) {
      const error = thrown instanceof Error ? thrown : new Error('Upload failed')
      if (!controller.signal.aborted && error.name !== 'AbortError') return { clientUploadId, status: 'failed', error }
      logger.info('upload aborted', { clientUploadId })
      return undefined
    } finally {
      if (running.get(clientUploadId) === controller) running.delete(clientUploadId)
    }
  }
  // An answer that was on its way when the upload was aborted is no longer wanted either.
  void send().then((outcome) => outcome && !controller.signal.aborted && onSettled(outcome))
}

export function abortUpload(clientUploadId: string): void {
  const controller = running.get(clientUploadId)
  running.delete(clientUploadId)
  controller?.abort()
}

export function abortAll(): void {
  if (running.size === 0) return
  logger.info('aborting all uploads', { count: running.size })
  const controllers = [...running.values()]
  running.clear()
  for (const controller of controllers) controller.abort()
}
