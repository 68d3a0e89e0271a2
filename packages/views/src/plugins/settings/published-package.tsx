/*
 * Shows a package with its name and key, a button to delete it, and a row for each version. A
 * version that is installed carries a badge, and the others carry a button that asks the parent to
 * review them. Nothing is changed in here: both actions only hand an id to the parent, which does
 * the work and reports back through `busy`.
 */
import type { PluginPackage } from '@quorvel/core/api/endpoints/plugins.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Trash2 } from 'lucide-react'

interface PublishedPackageProps {
  pluginPackage: PluginPackage
  canManage: boolean
  busy: boolean
  onReview: (versionId: string) => void
  onDelete: (packageId: string) => void
}

/** A plugin that the workspace has published, with its versions. */
export function PublishedPackage({ pluginPackage, canManage, busy, onReview, onDelete }: PublishedPackageProps) {
  const { t } = useT('settings')
  const { id, name, plugin_key, versions } = pluginPackage
  // One installed version is enough to change the wording on all the others from installing to
  // upgrading. Version numbers aren't compared, so an older version gets the same text.
  const isInstalled = versions.some(({ installed }) => installed)
  // Locks deleting and reviewing together, so while the parent is busy with one package no second
  // action can be started from this one.
  const isDisabled = !canManage || busy
  // Date and digest are shortened for display. The first 10 characters of an ISO timestamp are its
  // date, and the digest is cut to 12 characters with the full value in the tooltip.
  return (
    <div className="py-3 pr-3 pl-4">
      <div className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <div className="font-medium">{name}</div>
          <div className="font-mono text-caption text-muted-foreground">{plugin_key}</div>
        </div>
        <IconButton
          label={t(($) => $.plugins.publish.delete, { name })}
          disabled={isDisabled}
          onClick={() => onDelete(id)}
        >
          <Trash2 />
        </IconButton>
      </div>
      <ul className="mt-1.5">
        {versions.map((version) => (
          <li key={version.id} className="flex min-h-8 items-center gap-3 text-caption text-muted-foreground">
            <span className="min-w-12 font-mono text-foreground">{version.version}</span>
            <span className="tabular-nums">{version.published_at.slice(0, 10)}</span>
            <span className="truncate font-mono" title={version.digest}>
              {version.digest.slice(0, 12)}
            </span>
            <span className="ml-auto flex-none">
              {version.installed ? (
                <Badge variant="success">{t(($) => $.plugins.publish.installed_version)}</Badge>
              ) : (
                <Button variant="outline" size="xs" disabled={isDisabled} onClick={() => onReview(version.id)}>
                  {isInstalled
                    ? t(($) => $.plugins.publish.review_upgrade)
                    : t(($) => $.plugins.publish.review_install)}
                </Button>
              )}
            </span>
          </li>
        ))}
      </ul>
    </div>
  )
}
