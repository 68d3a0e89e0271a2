import type { PluginPreview } from '@quorvel/core/api/endpoints/plugins.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Alert, AlertDescription, AlertTitle } from '@quorvel/ui/components/alert.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { CalendarClock, ShieldAlert } from 'lucide-react'
import { ScheduleList } from './schedule-list.tsx'
import { ScopeList } from './scope-list.tsx'

interface InstallConsentProps {
  preview: PluginPreview
  canManage: boolean
  isInstalling: boolean
  onCancel: () => void
  onConfirm: () => void
}

/** Shows the permissions of a plugin's version and asks for consent to install it. */
export function InstallConsent({ preview, canManage, isInstalling, onCancel, onConfirm }: InstallConsentProps) {
  const { t } = useT('settings')
  const { manifest, version, scopes, added_scopes, installed, installed_version } = preview
  const scheduled = (manifest.contributes?.hooks ?? []).filter(({ schedule }) => schedule)
  return (
    // It appears below all plugins, so the focus also scrolls it into view.
    <section
      ref={focusOnMount}
      tabIndex={-1}
      aria-label={manifest.name}
      className="flex flex-col gap-4 p-4 outline-none"
    >
      <div>
        <h4 className="text-body font-medium">{manifest.name}</h4>
        <p className="text-caption text-muted-foreground">
          {manifest.author?.name
            ? t(($) => $.plugins.byline, { author: manifest.author.name, version })
            : t(($) => $.plugins.version, { version })}
          {installed && ` ${t(($) => $.plugins.consent.upgrade_from, { version: installed_version ?? '' })}`}
        </p>
        {manifest.description && <p className="mt-1 text-label font-normal text-pretty">{manifest.description}</p>}
      </div>
      <Alert>
        <ShieldAlert size={16} aria-hidden />
        <AlertTitle>{t(($) => $.plugins.consent.title)}</AlertTitle>
        <AlertDescription>{t(($) => $.plugins.consent.description)}</AlertDescription>
      </Alert>
      <ScopeList scopes={scopes} highlighted={added_scopes} />
      {scheduled.length > 0 && (
        <Alert>
          <CalendarClock size={16} aria-hidden />
          <AlertTitle>{t(($) => $.plugins.schedule.consent_title)}</AlertTitle>
          <AlertDescription>
            <p>{t(($) => $.plugins.schedule.consent_description)}</p>
            <ScheduleList hooks={scheduled} />
          </AlertDescription>
        </Alert>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="outline" disabled={isInstalling} onClick={onCancel}>
          {t(($) => $.plugins.consent.cancel)}
        </Button>
        <Button disabled={!canManage} loading={isInstalling} onClick={onConfirm}>
          {installed ? t(($) => $.plugins.consent.confirm_upgrade) : t(($) => $.plugins.consent.confirm)}
        </Button>
      </div>
    </section>
  )
}
