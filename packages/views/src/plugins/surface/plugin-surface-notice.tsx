import type { PluginInstallation } from '@quorvel/core/api/endpoints/plugins.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'

interface PluginSurfaceNoticeProps {
  installation: Pick<PluginInstallation, 'name'>
  kind: 'failed' | 'loading' | 'navigated' | 'unavailable'
}

/** Shown instead of a plugin's page, or above one that reported an error. */
export function PluginSurfaceNotice({ installation: { name }, kind }: PluginSurfaceNoticeProps) {
  const { t } = useT('issues')
  return (
    <p role="status" className="px-3.5 py-2.5 text-caption text-pretty text-muted-foreground">
      {t(($) => $.plugins[`surface_${kind}`], { name })}
    </p>
  )
}
