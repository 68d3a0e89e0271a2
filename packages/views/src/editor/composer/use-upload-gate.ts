import { useCallback, useState, type RefObject } from 'react'
import type { ContentEditorHandle } from '../content-editor-handle.ts'

export interface UploadGate {
  /** For rendering: disables the send button and shows the reason. */
  uploading: boolean
  onUploadingChange: (isUploading: boolean) => void
  /** For event handlers: checks the editor directly, because an upload may have started since the last render. */
  isBlocked: () => boolean
}

/** Prevents a text from being sent while one of its files is still uploading. */
export function useUploadGate(editorRef: RefObject<Pick<ContentEditorHandle, 'hasActiveUploads'> | null>): UploadGate {
  const [uploading, onUploadingChange] = useState(false)
  const isBlocked = useCallback(() => editorRef.current?.hasActiveUploads() ?? false, [editorRef])
  return { uploading, onUploadingChange, isBlocked }
}
