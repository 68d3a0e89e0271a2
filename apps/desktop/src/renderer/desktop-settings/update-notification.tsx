/*
 * Shows a floating card when the updater announces a downloaded update. `UpdateNotification` holds
 * the announced version and passes it through `FadePresence` to `ReadyUpdate`, which offers the
 * release notes, a restart and a way to dismiss the card. Dismissing only clears the version, and
 * the subscription goes on, so the next event brings the card back.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { openExternal } from '@quorvel/views/platform/open-external.ts'
import { RefreshCw, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { FadePresence } from '../shell/fade-presence.tsx'
import { releaseNotes } from './project-pages.ts'

/**
 * Tells the user that an update is ready to install. After being dismissed it appears again only for a newer version.
 */
export function UpdateNotification() {
  const [version, setVersion] = useState<string | null>(null)
  // Returns the unsubscribe function as the effect's cleanup. Without an updater the result is
  // undefined, which React accepts as no cleanup.
  useEffect(() => window.updater?.onUpdateDownloaded((update) => setVersion(update.version)), [])
  return (
    <FadePresence
      value={version}
      className="fixed right-4 bottom-4 z-60 w-80 rounded-card border border-surface-border bg-surface-raised p-4 shadow-floating transition-[opacity,translate] data-[presence=entering]:starting:translate-y-2 data-[presence=leaving]:translate-y-2 motion-reduce:translate-y-0"
    >
      {(ready) => <ReadyUpdate version={ready} onDismiss={() => setVersion(null)} />}
    </FadePresence>
  )
}

/**
 * Takes the version from `FadePresence` because the state above is already null while a dismissed
 * card fades out. If the installation is rejected, the error is ignored and the card stays, so the
 * button can be pressed again.
 */
function ReadyUpdate({ version, onDismiss }: { version: string; onDismiss: () => void }) {
  const { t } = useT('settings')
  return (
    <div role="status" className="flex gap-3">
      <RefreshCw size={16} className="mt-0.5 flex-none text-muted-foreground" />
      <div className="min-w-0 flex-1">
        <p className="pr-6 text-title-sm">{t(($) => $.desktop.updates.banner_title)}</p>
        <p className="mt-1 text-label font-normal text-muted-foreground">
          {t(($) => $.desktop.updates.banner_body, { version })}
        </p>
        <div className="mt-3 flex flex-wrap justify-end gap-2">
          <Button variant="ghost" size="sm" onClick={() => openExternal(releaseNotes(version))}>
            {t(($) => $.desktop.updates.banner_changelog)}
          </Button>
          <Button size="sm" onClick={() => void window.updater?.installUpdate().catch(() => {})}>
            {t(($) => $.desktop.updates.banner_restart)}
          </Button>
        </div>
      </div>
      <Button
        variant="ghost"
        size="icon-xs"
        className="absolute top-3 right-3"
        aria-label={t(($) => $.desktop.updates.banner_dismiss)}
        onClick={onDismiss}
      >
        <X />
      </Button>
    </div>
  )
}
