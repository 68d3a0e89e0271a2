import { useCallback, useState, type RefObject } from 'react'
import type { ContentEditorHandle } from '../content-editor-handle.ts'

export interface UploadGate {
  /** For what is drawn: the button that sends waits and says why. */
  uploading: boolean
  onUploadingChange: (isUploading: boolean) => void
  /** For what sends: asks the editor at that moment, as an upload may have begun since the button was drawn. */
  isBlocked: () => boolean
}

/** Keeps a text from being sent while a file of it is still on its way. */
export function useUploadGate(editorRef: RefObject<Pick<ContentEditorHandle, 'hasActiveUploads'> | null>): UploadGate {
  const [uploading, onUploadingChange] = useState(false)
  const isBlocked = useCallback(() => editorRef.current?.hasActiveUploads() ?? false, [editorRef])
  return { uploading, onUploadingChange, isBlocked }
}
