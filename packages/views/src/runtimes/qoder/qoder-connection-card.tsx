import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { regionOf, savedQoderInput } from '@quorvel/core/runtimes/qoder-connection.ts'
import { useCheckQoder } from '@quorvel/core/runtimes/qoder-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { KeyRound, Pencil, ShieldCheck } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { EditConnectionDialog } from './edit-connection-dialog.tsx'
import { Fact, QoderSection } from './qoder-section.tsx'
import { useEnvironmentLookup } from './use-environment-lookup.ts'

export interface QoderCardProps {
  wsId: string
  connection: QoderConnection
  canManage: boolean
}

/** Shows the region, environment and token of the connection. */
export function QoderConnectionCard({ wsId, connection, canManage }: QoderCardProps) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  const { mutateAsync: check, isPending: isChecking } = useCheckQoder(wsId)
  const [isEditing, setEditing] = useState(false)
  const { baseUrl, environmentId, hasToken } = connection

  async function handleCheck() {
    try {
      await check(
        savedQoderInput(
          connection,
          t(($) => $.qoder.cloud_title),
        ),
      )
      toast.success(t(($) => $.qoder.check_passed))
    } catch (error) {
      toast.error(
        t(($) => $.qoder.check_failed),
        { description: failureText(error) },
      )
    }
  }

  return (
    <QoderSection
      title={t(($) => $.qoder.page.connection_title)}
      actions={
        canManage && (
          <>
            <Button variant="ghost" size="sm" loading={isChecking} onClick={() => void handleCheck()}>
              {t(($) => $.qoder.check)}
            </Button>
            <Button variant="ghost" size="sm" onClick={() => setEditing(true)}>
              <Pencil />
              {t(($) => $.qoder.page.edit)}
            </Button>
          </>
        )
      }
      footer={<DataDisclosure />}
    >
      <dl className="grid gap-4 sm:grid-cols-3">
        <Fact label={t(($) => $.qoder.region)}>{t(($) => $.qoder[`region_${regionOf(baseUrl)}`])}</Fact>
        <Fact label={t(($) => $.qoder.environment)}>
          {/* Mounted anew, because another environment may have been created since the names were loaded. */}
          <EnvironmentName key={environmentId} wsId={wsId} connection={connection} canManage={canManage} />
        </Fact>
        <Fact label={t(($) => $.qoder.connect.token)}>
          {hasToken ? (
            <span className="inline-flex items-center gap-1.5">
              <KeyRound size={14} aria-hidden className="text-muted-foreground" />
              {t(($) => $.qoder.page.token_saved)}
            </span>
          ) : (
            '—'
          )}
        </Fact>
      </dl>
      {isEditing && <EditConnectionDialog wsId={wsId} connection={connection} onClose={() => setEditing(false)} />}
    </QoderSection>
  )
}

/** The name of the connection's environment, or its id until the name has loaded. */
function EnvironmentName({ wsId, connection, canManage }: QoderCardProps) {
  const { baseUrl, environmentId, hasToken } = connection
  const { environments } = useEnvironmentLookup({
    wsId,
    token: '',
    baseUrl,
    isPossible: canManage && hasToken,
    onFound: () => {},
  })
  return environments?.find(({ id }) => id === environmentId)?.name ?? environmentId
}

function DataDisclosure() {
  const { t } = useT('runtimes')
  return (
    <Popover>
      <PopoverTrigger render={<Button variant="ghost" size="xs" className="-ml-2" />}>
        <ShieldCheck />
        {t(($) => $.qoder.data_disclosure_title)}
      </PopoverTrigger>
      <PopoverContent align="start">{t(($) => $.qoder.data_disclosure)}</PopoverContent>
    </Popover>
  )
}
