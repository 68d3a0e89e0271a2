import { api } from '@quorvel/core/api/client.ts'
import { startPendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import type { ServerConfig } from '@quorvel/core/config/server-config.ts'
import type { RuntimeConfig } from '@quorvel/core/desktop/bridge.ts'
import { dingTalkAddress, type DingTalkClient } from '@quorvel/views/auth/oauth-addresses.ts'
import { openExternal } from '@quorvel/views/platform/open-external.ts'
import { useEffect, useState } from 'react'

/** Tells the server to redirect to this application's link after the sign-in. */
const desktopState = 'platform:desktop'

function dingTalkClient(config: ServerConfig, appUrl: string): DingTalkClient | undefined {
  const { dingtalk_client_id: clientId, dingtalk_authorize_url: authorizeUrl } = config
  if (!clientId || !authorizeUrl) return undefined
  return {
    clientId,
    authorizeUrl,
    redirectUri: config.dingtalk_redirect_uri || `${appUrl}/auth/dingtalk/callback`,
    scope: config.dingtalk_scope || 'openid',
    state: desktopState,
  }
}

/** The sign-in methods that open the system browser and return through a link. */
export function useBrowserSignIn({ apiUrl, appUrl }: RuntimeConfig) {
  const [hasOidc, setHasOidc] = useState(false)
  const [dingTalk, setDingTalk] = useState<DingTalkClient>()
  const [isAwaited, setAwaited] = useState(false)

  useEffect(() => {
    let isOutdated = false
    let stopWaiting = () => {}
    const ask = async () => {
      try {
        const config = await api.getConfig()
        if (isOutdated) return
        setHasOidc(config.oidc_enabled === true)
        setDingTalk(dingTalkClient(config, appUrl))
      } catch {
        if (isOutdated) return
        setDingTalk(undefined)
        // The core retries until the server responds. Then this request can be repeated too.
        stopWaiting = configStore.subscribe(({ daemonConfigStatus }) => {
          if (daemonConfigStatus !== 'ready') return
          stopWaiting()
          void ask()
        })
      }
    }
    void ask()
    return () => {
      isOutdated = true
      stopWaiting()
    }
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- reload the configuration for another server
  }, [apiUrl, appUrl])

  const open = (address: string) => {
    startPendingBrowserSignIn()
    openExternal(address)
    setAwaited(true)
  }
  return {
    /** The browser was opened, and its link hasn't arrived yet. */
    isAwaited,
    signInWithOidc: hasOidc ? () => open(`${appUrl}/auth/oidc/start?platform=desktop`) : undefined,
    signInWithDingTalk: dingTalk && (() => open(dingTalkAddress(dingTalk))),
  }
}
