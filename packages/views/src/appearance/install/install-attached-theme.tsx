/*
 * Fetches an attached theme when its button is clicked, and hands the result to the install
 * dialog. Nothing is installed here: a theme that could be read leads to the confirmation, and
 * anything else to the list of errors. The dialogs are rendered next to the button.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { readThemePackage } from '@quorvel/core/appearance/themes/theme-package.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Palette } from 'lucide-react'
import { useState } from 'react'
import { AttachmentButton } from '../../editor/attachments/attachment-button.tsx'
import { useThemeInstallDialog } from './theme-install-dialog.tsx'

/** Button on the card of a theme that an agent has made. Asks for confirmation before it installs the theme. */
export function InstallAttachedTheme({ attachment: { id, filename } }: { attachment: FileAttachment }) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const { offer, element } = useThemeInstallDialog()
  const [isReading, setReading] = useState(false)
  const read = async () => {
    setReading(true)
    try {
      // The blob has no name, so it is wrapped in a `File` that carries the attachment's name.
      offer(await readThemePackage([new File([await api.getAttachmentBlob(id)], filename)]))
    } catch (error) {
      // A failed download takes the same path as an invalid theme, so the user sees it in the same
      // dialog. The button is enabled again in either case.
      offer({ ok: false, errors: [failureText(error)] })
    }
    setReading(false)
  }
  return (
    <>
      <AttachmentButton
        label={t(($) => $.appearance.import.confirm)}
        disabled={isReading}
        aria-busy={isReading || undefined}
        onClick={() => void read()}
      >
        {isReading ? <Spinner /> : <Palette size={14} />}
      </AttachmentButton>
      {element}
    </>
  )
}
