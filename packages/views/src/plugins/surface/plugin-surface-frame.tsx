/*
 * Requests a launch for a plugin's page, builds the frame's document from its address and token,
 * and connects the frame to a bridge. The outer component owns the launch and the height, and the
 * inner one owns the frame, the bridge and the reason why the page ended. If the page loads a
 * second time, the inner component asks for a new launch, and the new token makes React mount it
 * afresh. If the page navigates away, the bridge is closed and a notice takes the frame's place.
 */
import type { PluginInstallation, PluginSurface } from '@quorvel/core/api/endpoints/plugins.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { pluginSurfaceLaunchOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { readEmbedTheme } from '../../appearance/embed-theme.ts'
import { useThemeVersion } from '../../appearance/use-theme-version.ts'
import { CodeBlockIframe } from '../../rich-content/blocks/code-block-iframe.tsx'
import { PluginSurfaceNotice } from './plugin-surface-notice.tsx'
import { createSurfaceBridge, type SurfaceBridge } from './surface-bridge.ts'
import { buildSurfaceFrameDocument } from './surface-frame-document.ts'
import {
  SURFACE_ERROR_MESSAGE,
  SURFACE_NAVIGATED_MESSAGE,
  SURFACE_NAVIGATION_BLOCKED_MESSAGE,
} from './surface-protocol.ts'

/**
 * The height in pixels until the plugin reports its own.
 */
const DEFAULT_HEIGHT = 240

interface PluginSurfaceFrameProps {
  wsId: string
  installation: PluginInstallation
  surface: PluginSurface
  /** The issue that the page belongs to, if any. */
  issueId?: string
  className?: string
}

/** Shows a plugin's page in a frame. Every mount requests its own launch, because a launch's token works only once. */
export function PluginSurfaceFrame({ wsId, installation, surface, issueId, className }: PluginSurfaceFrameProps) {
  // The function itself is passed, so React calls it only for the first render and the id stays
  // the same until a reload asks for a new one.
  const [launchInstance, setLaunchInstance] = useState(generateUUID)
  // Kept out here so that it survives a reload: the inner component is mounted anew, but the frame
  // starts with the last reported height.
  const [height, setHeight] = useState(DEFAULT_HEIGHT)
  const { id, package_version_id } = installation
  const { data: launch, isPending } = useQuery(
    pluginSurfaceLaunchOptions(wsId, id, surface.key, package_version_id, launchInstance, issueId),
  )
  const content = launch && documentOf(launch.url, launch.bridge_token)
  const box = cn('overflow-hidden rounded-card border border-border bg-surface', className)
  // Covers three cases. While the query is pending the notice says so, and a failed launch or an
  // address that can't be turned into a document both count as unavailable.
  if (!launch || !content)
    return (
      <div className={box}>
        <PluginSurfaceNotice installation={installation} kind={isPending ? 'loading' : 'unavailable'} />
      </div>
    )
  // The token is part of the key, so a new launch never reuses the old frame. The inner component
  // needs this, because it connects its bridge once per mount and remembers whether its frame has
  // loaded.
  return (
    <LaunchedSurface
      key={[id, surface.key, issueId ?? '', launch.bridge_token].join(':')}
      installation={installation}
      title={`${installation.name} — ${surface.name}`}
      issueId={issueId}
      content={content}
      bridgeToken={launch.bridge_token}
      height={height}
      onResize={setHeight}
      onReload={() => setLaunchInstance(generateUUID())}
      className={box}
    />
  )
}

function documentOf(url: string, bridgeToken: string): string | undefined {
  try {
    return buildSurfaceFrameDocument({ url, bridgeToken })
  } catch {
    return undefined // an address that can't be shown is the same as none
  }
}

interface LaunchedSurfaceProps {
  installation: PluginInstallation
  title: string
  issueId: string | undefined
  content: string
  bridgeToken: string
  height: number
  onResize: (height: number) => void
  /** Called when the plugin's page has loaded again. It then needs a new launch, because the token works only once. */
  onReload: () => void
  className: string
}

function LaunchedSurface({
  installation,
  title,
  issueId,
  content,
  bridgeToken,
  height,
  onResize,
  onReload,
  className,
}: LaunchedSurfaceProps) {
  const wrapper = useRef<HTMLDivElement>(null)
  const frame = useRef<HTMLIFrameElement>(null)
  const bridge = useRef<SurfaceBridge>(undefined)
  // A ref and not state, because nothing on screen depends on it. It starts as false again with
  // each new launch.
  const hasLoaded = useRef(false)
  const [end, setEnd] = useState<'failed' | 'navigated'>()
  const themeVersion = useThemeVersion()

  // An effect event reads the current props without making them dependencies of the effect. A new
  // `onResize` from the parent therefore doesn't close the bridge and open another with the same
  // token.
  const open = useEffectEvent((element: HTMLIFrameElement) => {
    const opened = createSurfaceBridge({ installationId: installation.id, bridgeToken, issueId, onResize })
    opened.connect(element, () => readThemeTokens(wrapper.current))
    return opened
  })
  useEffect(() => {
    const element = frame.current
    if (!element) return undefined
    const opened = open(element)
    // Kept in a ref so that the theme effect below can reach the bridge. That effect must stay
    // after this one, since effects run in the order in which they are declared.
    bridge.current = opened
    const hear = (event: MessageEvent<{ type?: unknown } | null>) => {
      // The window receives messages from other frames too, so only those from this frame's own
      // window count. The check for a missing source matters once the frame is gone: both sides
      // would be null and would match.
      if (!event.source || event.source !== element.contentWindow) return
      const type = event.data?.type
      // After an error the bridge stays open and the frame stays visible below the notice, unlike
      // after a navigation.
      if (type === SURFACE_ERROR_MESSAGE) setEnd('failed')
      if (type !== SURFACE_NAVIGATED_MESSAGE && type !== SURFACE_NAVIGATION_BLOCKED_MESSAGE) return
      // The frame no longer shows the document that was installed, so it must lose its access.
      opened.close()
      // Also takes the frame out of the page, because it is rendered only as long as the end isn't
      // "navigated".
      setEnd('navigated')
    }
    addEventListener('message', hear)
    return () => {
      removeEventListener('message', hear)
      // After a navigation the bridge has already been closed, so this is then the second call to
      // `close`.
      opened.close()
    }
  }, [])

  useEffect(() => {
    // At version 0 nothing is pushed, since `connect` has been given its own way to read the
    // tokens. Later versions send the tokens again to the bridge that is already open.
    if (themeVersion > 0) bridge.current?.pushTheme(readThemeTokens(wrapper.current))
  }, [themeVersion])

  return (
    <div ref={wrapper} className={className}>
      {end && <PluginSurfaceNotice installation={installation} kind={end} />}
      {end !== 'navigated' && (
        <CodeBlockIframe
          ref={frame}
          content={content}
          title={title}
          onLoad={() => {
            // The first load is the expected one and only sets the flag. Any further load means
            // that the document started again with a token that has been used, so a new launch is
            // requested.
            if (hasLoaded.current && frame.current) onReload()
            hasLoaded.current = true
          }}
          className="block w-full border-0 bg-transparent"
          style={{ height }}
        />
      )}
    </div>
  )
}

/** The theme's resolved design tokens, which are sent to the plugin. */
const readThemeTokens = (host: Element | null) => readEmbedTheme(host).tokens
