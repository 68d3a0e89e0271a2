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
  /** Leads to GitHub, where the person installs the app. */
  connect: () => void
  /** The installation that was begun in this window and is there now. Only the desktop application learns of it this way. */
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
