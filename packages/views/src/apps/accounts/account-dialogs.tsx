import type { AppAccount, AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useMemo, useState, type ReactNode } from 'react'
import { ConnectAppDialog } from '../connect/connect-app-dialog.tsx'
import type { AccountRowHandlers } from './account-row.tsx'
import { AppAccountDialog } from './app-account-dialog.tsx'
import { DisconnectAccountDialog } from './disconnect-account-dialog.tsx'

export interface AccountRowApp {
  slug: string
  /** The app's name, or its slug if the catalog doesn't contain it. */
  name: string
  logo?: string | undefined
}

interface Target extends AccountRowApp {
  scope: AppScope
}

interface AccountDialogs {
  /** The handlers of an app's account row. */
  handlersFor: (app: AccountRowApp) => Required<AccountRowHandlers>
  dialogs: ReactNode
}

/** The dialogs that account rows open: to connect an account, to see its calls, and to disconnect it. */
export function useAccountDialogs(): AccountDialogs {
  const [connecting, setConnecting] = useState<Target>()
  const [isConnectOpen, setConnectOpen] = useState(false)
  const [shown, setShown] = useState<Target>()
  const [leaving, setLeaving] = useState<Target & { connectionId: string }>()
  const handlersFor = useMemo(
    () => (app: AccountRowApp) => ({
      connect: (scope: AppScope) => {
        setConnecting({ ...app, scope })
        setConnectOpen(true)
      },
      activity: (scope: AppScope) => setShown({ ...app, scope }),
      disconnect: (scope: AppScope, { id }: AppAccount) => setLeaving({ ...app, scope, connectionId: id }),
    }),
    [],
  )
  return {
    handlersFor,
    dialogs: (
      <>
        {connecting && <ConnectAppDialog {...connecting} open={isConnectOpen} onOpenChange={setConnectOpen} />}
        {shown && <AppAccountDialog {...shown} onClose={() => setShown(undefined)} />}
        {leaving && <DisconnectAccountDialog {...leaving} onClose={() => setLeaving(undefined)} />}
      </>
    ),
  }
}
