import { api } from '@quorvel/core/api/client.ts'
import { startPendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import type { ServerConfig } from '@quorvel/core/config/server-config.ts'
import type { RuntimeConfig } from '@quorvel/core/desktop/bridge.ts'
import { dingTalkAddress, type DingTalkClient } from '@quorvel/views/auth/oauth-addresses.ts'
import { openExternal } from '@quorvel/views/platform/open-external.ts'
import { useEffect, useState } from 'react'

/** Tells the server to end the sign-in with a link that opens this application. */
const desktopState = 'platform:desktop'

export function dingTalkClient(config: ServerConfig, appUrl: string): DingTalkClient | undefined {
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

/** The ways to sign in that go through the system's browser and come back as a link. */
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
        // The core keeps asking a server that is away. Once it got its answer there is one for this page too.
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
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- another server has another answer
  }, [apiUrl, appUrl])

  const open = (address: string) => {
    startPendingBrowserSignIn()
    openExternal(address)
    setAwaited(true)
  }
  return {
    /** The browser has been opened, and its answer is still to come. */
    isAwaited,
    signInWithOidc: hasOidc ? () => open(`${appUrl}/auth/oidc/start?platform=desktop`) : undefined,
    signInWithDingTalk: dingTalk && (() => open(dingTalkAddress(dingTalk))),
  }
}
