/*
 * Has the user confirm, then deletes the bot's installation and reloads the lists of its channel.
 * The owner decides which connection is meant and whether the dialog is open, while `Confirm` is
 * handed the work and the message for a failure.
 */
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { deleteChannelInstallation } from '@quorvel/core/channels/channel-data.ts'
import { channelKeys } from '@quorvel/core/channels/channel-keys.ts'
import type { ChannelConnection } from '@quorvel/core/channels/channel-links.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQueryClient } from '@tanstack/react-query'
import { Confirm } from '../modals/confirm.tsx'

interface ChannelDisconnectDialogProps {
  connection: ChannelConnection
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Asks for confirmation before an agent's bot is disconnected from a chat platform. */
export function ChannelDisconnectDialog({ connection, open, onOpenChange }: ChannelDisconnectDialogProps) {
  const { t } = useT('settings')
  const client = useQueryClient()
  const { channel, installation } = connection
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.channels.disconnect_title)}
      description={t(($) => $.channels.disconnect_description, { platform: t(($) => $[channel].section_title) })}
      cancelLabel={t(($) => $.lark.install_close)}
      confirmLabel={t(($) => $.channels.disconnect)}
      destructive
      failure={t(($) => $.channels.disconnect_failed)}
      onConfirm={async () => {
        // Must finish before the refresh, which could otherwise still read the deleted bot. If it
        // fails, the refresh is skipped.
        await deleteChannelInstallation(channel, installation)
        // Limited to one channel in one workspace. It is awaited so that the confirmation counts
        // as done only after the refresh.
        await refreshAndWait(client, [channelKeys.ofChannel(installation.workspace_id, channel)])
      }}
    />
  )
}
