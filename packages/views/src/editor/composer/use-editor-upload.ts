import { api } from '@quorvel/core/api/client.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useFileUpload } from '@quorvel/core/attachments/use-file-upload.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { restorePastedText } from '../extensions/upload/pasted-text.ts'

/** Uploads files for an editor. After a failure it shows an error, and restores a pasted text that was converted to a file. */
export function useEditorUpload() {
  const { t } = useT('editor')
  const failureText = useFailureText()
  const tell = useCallback(
    (error: Error, file: File) => {
      restorePastedText(file)
      toast.error(t(($) => $.upload.failed, { filename: file.name, reason: failureText(error) }))
    },
    [t, failureText],
  )
  return useFileUpload(api, tell)
}
