import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { deleteChannelInstallation } from '@quorvel/core/channels/channel-data.ts'
import { channelKeys } from '@quorvel/core/channels/channel-keys.ts'
import type { ChannelConnection } from '@quorvel/core/channels/channel-links.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'

interface ChannelDisconnectDialogProps {
  connection: ChannelConnection
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Asks for confirmation before an agent's bot is disconnected from a chat platform. */
export function ChannelDisconnectDialog({ connection, open, onOpenChange }: ChannelDisconnectDialogProps) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const client = useQueryClient()
  const [isBusy, setBusy] = useState(false)
  const { channel, installation } = connection

  const disconnect = async () => {
    if (isBusy) return
    setBusy(true)
    try {
      await deleteChannelInstallation(channel, installation)
      await refreshAndWait(client, [channelKeys.ofChannel(installation.workspace_id, channel)])
      onOpenChange(false)
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.channels.disconnect_failed),
        ),
      )
    }
    setBusy(false)
  }
  return (
    <AlertDialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      <ConfirmContent
        title={t(($) => $.channels.disconnect_title)}
        description={t(($) => $.channels.disconnect_description, { platform: t(($) => $[channel].section_title) })}
        cancelLabel={t(($) => $.lark.install_close)}
        confirmLabel={t(($) => $.channels.disconnect)}
        destructive
        busy={isBusy}
        onConfirm={() => void disconnect()}
      />
    </AlertDialog>
  )
}
