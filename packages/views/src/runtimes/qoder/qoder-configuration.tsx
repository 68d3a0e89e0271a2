import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { qoderOptions } from '@quorvel/core/runtimes/qoder-queries.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { useQuery } from '@tanstack/react-query'
import { toast } from 'sonner'
import { QoderConnectForm } from './qoder-connect-form.tsx'

/** The form for connecting the workspace to the service, for users who may do so. */
export function QoderConfiguration({ onConnected }: { onConnected?: () => void }) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const failureText = useFailureText()
  const { role } = useCurrentMember(ws)
  const { data: connection, error } = useQuery(qoderOptions(ws))
  // Check the data, not the error: a failed refetch must not unmount a form that the user is filling in.
  if (!connection)
    return error ? (
      <FieldError>{failureText(error)}</FieldError>
    ) : (
      <p role="status" className="text-muted-foreground">
        {t(($) => $.qoder.connect.loading)}
      </p>
    )
  if (!connection.available) return <p className="text-muted-foreground">{t(($) => $.qoder.unavailable)}</p>
  if (connection.configured) return <p role="status">{t(($) => $.qoder.connect.connected)}</p>
  if (!isAdminRole(role)) return <p className="text-muted-foreground">{t(($) => $.qoder.page.not_connected_hint)}</p>
  return (
    <QoderConnectForm
      wsId={ws}
      connection={connection}
      submitLabel={t(($) => $.qoder.connect.submit)}
      onConnected={() => {
        toast.success(t(($) => $.qoder.connect.connected))
        onConnected?.()
      }}
    />
  )
}

interface RemoteRuntimeDialogProps {
  onClose: () => void
  onConnected?: () => void
}

export function RemoteRuntimeDialog({ onClose, onConnected }: RemoteRuntimeDialogProps) {
  const { t } = useT('runtimes')
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="max-h-[calc(100%-2rem)] overflow-y-auto sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>{t(($) => $.qoder.connect_title)}</DialogTitle>
          <DialogDescription>{t(($) => $.qoder.connect_description)}</DialogDescription>
        </DialogHeader>
        <QoderConfiguration
          onConnected={() => {
            onConnected?.()
            onClose()
          }}
        />
      </DialogContent>
    </Dialog>
  )
}
