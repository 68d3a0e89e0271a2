import { api } from '@quorvel/core/api/client.ts'
import { startPendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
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
  const [hasFailed, setFailed] = useState(false)
  const [isAwaited, setAwaited] = useState(false)
  // The core keeps asking a server that was away, so this page need not: it asks again once the core got its answer.
  const isBack = useConfigStore((state) => state.daemonConfigStatus === 'ready') && hasFailed

  useEffect(() => {
    let isOutdated = false
    const ask = async () => {
      try {
        const config = await api.getConfig()
        if (isOutdated) return
        setHasOidc(config.oidc_enabled === true)
        setDingTalk(dingTalkClient(config, appUrl))
      } catch {
        if (isOutdated) return
        setDingTalk(undefined)
        setFailed(true)
      }
    }
    void ask()
    return () => {
      isOutdated = true
    }
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- another server, or one that is back, has another answer
  }, [apiUrl, appUrl, isBack])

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
