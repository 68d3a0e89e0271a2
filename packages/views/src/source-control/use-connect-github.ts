import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useGitHubConnectionStore } from '@quorvel/core/source-control/github-connection-store.ts'
import { useCallback, useState } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../platform/use-reported-change.ts'
import { isDesktopShell } from '../platform/local-directory.ts'
import { openExternal } from '../platform/open-external.ts'

export interface GitHubConnection {
  connecting: boolean
  /** Opens GitHub, where the person installs the app. */
  connect: () => void
  /** The id of an installation that was started from this window and has completed. Always empty on the web. */
  connectedInstallationID: string
  reset: () => void
}

export function useConnectGitHub(ws: string): GitHubConnection {
  const { t } = useT('settings')
  const report = useReportedChange()
  const [connecting, setConnecting] = useState(false)
  const connectedInstallationID = useGitHubConnectionStore(({ connection }) =>
    connection?.workspaceID === ws ? connection.installationID : '',
  )
  const reset = useCallback(() => useGitHubConnectionStore.getState().reset(ws), [ws])

  const connect = async () => {
    const desktop = isDesktopShell()
    setConnecting(true)
    const isOpen = await report(
      async () => {
        const { configured, url, connection_id } = await api.getGitHubConnectURL(ws, { desktop })
        if (!configured || !url) {
          toast.error(t(($) => $.github.toast_not_configured))
          return
        }
        if (desktop) useGitHubConnectionStore.getState().begin(ws, connection_id)
        openExternal(url, { webTarget: 'same-tab' })
      },
      t(($) => $.github.toast_open_failed),
    )
    if (!isOpen) reset()
    setConnecting(false)
  }
  return { connecting, connect: () => void connect(), connectedInstallationID, reset }
}
