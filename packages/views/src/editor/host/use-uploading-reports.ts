import type { Editor } from '@tiptap/core'
import { useEffect } from 'react'
import { hasUploadingNode } from '../extensions/upload/has-uploading-node.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

/** Reports whether files are being uploaded, on mount and on every change. */
export function useUploadingReports(
  editor: Editor | null,
  onChange: ((isUploading: boolean) => void) | undefined,
): void {
  const latest = useLatest(onChange)
  const isWanted = onChange !== undefined
  useEffect(() => {
    if (!editor || !isWanted) return undefined
    let told: boolean | undefined
    const tell = () => {
      const isUploading = hasUploadingNode(editor.state.doc)
      if (isUploading !== told) latest.current?.(isUploading)
      told = isUploading
    }
    tell()
    editor.on('transaction', tell)
    return () => void editor.off('transaction', tell)
  }, [editor, isWanted, latest])
}
