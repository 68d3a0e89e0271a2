import { api } from '@quorvel/core/api/client.ts'
import { useFileUpload } from '@quorvel/core/attachments/use-file-upload.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { restorePastedText } from '../extensions/upload/pasted-text.ts'

/** Uploads files for an editor. After a failure it shows an error, and restores a pasted text that was converted to a file. */
export function useEditorUpload() {
  const { t } = useT('editor')
  const tell = useCallback(
    ({ message }: Error, file: File) => {
      restorePastedText(file)
      toast.error(t(($) => $.upload.failed, { filename: file.name, reason: message }))
    },
    [t],
  )
  return useFileUpload(api, tell)
}
