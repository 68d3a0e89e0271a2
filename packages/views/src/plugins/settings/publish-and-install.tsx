/*
 * Takes a package from upload to installation: a file is published, one of its versions is chosen
 * for review, and its preview opens the consent form. Confirming there installs that version. The
 * preview is the only state kept here and decides whether the consent form is shown. Publishing,
 * previewing, installing and deleting all run through the same kind of reported change, which
 * yields whether the action succeeded.
 */
import type { PluginPreview } from '@quorvel/core/api/endpoints/plugins.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  useDeletePluginPackage,
  useInstallPlugin,
  usePreviewPlugin,
  usePublishPluginPackage,
} from '@quorvel/core/plugins/plugin-mutations.ts'
import { pluginPackagesOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Upload } from 'lucide-react'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsLoadFailure } from '../../settings/blocks/settings-load-failure.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { InstallConsent } from './install-consent.tsx'
import { PluginsLoading } from './plugins-loading.tsx'
import { PublishedPackage } from './published-package.tsx'

/** Uploads plugin packages, and installs a version after showing its permissions. */
export function PublishAndInstall({ wsId, canManage }: { wsId: string; canManage: boolean }) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const packages = useQuery(pluginPackagesOptions(wsId))
  const { mutateAsync: remove, isPending: isRemoving } = useDeletePluginPackage(wsId)
  const { mutateAsync: loadPreview, isPending: isReviewing } = usePreviewPlugin(wsId)
  const { mutateAsync: install, isPending: isInstalling } = useInstallPlugin(wsId)
  const [preview, setPreview] = useState<PluginPreview>()
  // Gives the actions below one common failure text. The result tells them whether to go on, so
  // they need no error handling of their own.
  const run = (change: () => Promise<unknown>) =>
    report(
      change,
      t(($) => $.plugins.action_failed),
    )

  // Loading the preview is part of the reported change, so the consent form opens only once the
  // permissions are there to be shown.
  const review = async (version_id: string) => {
    const isDone = await run(async () => setPreview(await loadPreview({ version_id })))
    // A preview of another version may still be open from before. It is closed, so that the user
    // doesn't confirm it believing it to be the version just chosen.
    if (!isDone) setPreview(undefined)
  }
  const confirm = async ({ version_id, scopes }: PluginPreview) => {
    // Grants exactly the scopes of the preview that was on screen, for the same version. On
    // failure the function stops here and the consent form stays open for another try.
    if (!(await run(() => install({ version_id, granted_scopes: scopes })))) return
    setPreview(undefined)
    toast.success(t(($) => $.plugins.consent.installed))
  }
  const deletePackage = async (packageId: string) => {
    if (await run(() => remove(packageId))) toast.success(t(($) => $.plugins.publish.deleted))
  }
  // Undefined until the packages have loaded, which keeps "none published" apart from "not known
  // yet". The failure text and the placeholder further down appear only in the second case.
  const list = packages.data?.packages
  return (
    <SettingsSection title={t(($) => $.plugins.publish.title)}>
      <SettingsCard>
        <UploadRow wsId={wsId} canManage={canManage} />
        {list?.length === 0 && <p className="px-4 py-3 text-muted-foreground">{t(($) => $.plugins.publish.empty)}</p>}
        {list?.map((pluginPackage) => (
          <PublishedPackage
            key={pluginPackage.id}
            pluginPackage={pluginPackage}
            canManage={canManage}
            busy={isReviewing || isRemoving}
            onReview={(versionId) => void review(versionId)}
            onDelete={(packageId) => void deletePackage(packageId)}
          />
        ))}
        {preview && (
          <InstallConsent
            preview={preview}
            canManage={canManage}
            isInstalling={isInstalling}
            onCancel={() => setPreview(undefined)}
            onConfirm={() => void confirm(preview)}
          />
        )}
      </SettingsCard>
      {!list &&
        (packages.error ? (
          <SettingsLoadFailure text={t(($) => $.plugins.load_failed)} onRetry={() => void packages.refetch()} />
        ) : (
          <PluginsLoading />
        ))}
    </SettingsSection>
  )
}

/**
 * Offers the button that publishes a package. The button passes its click on to a hidden file
 * input, whose change event starts the upload.
 */
function UploadRow({ wsId, canManage }: { wsId: string; canManage: boolean }) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const { mutateAsync: publish, isPending } = usePublishPluginPackage(wsId)
  const chooser = useRef<HTMLInputElement>(null)
  const upload = async (file: File) => {
    await report(
      async () => {
        // The success message is sent from inside the change, because name and version are known
        // only from the server's answer. It names the first version in that answer, or leaves the
        // version blank if there is none.
        const { name, versions } = await publish(file)
        toast.success(t(($) => $.plugins.publish.published, { name, version: versions[0]?.version ?? '' }))
      },
      t(($) => $.plugins.action_failed),
    )
  }
  // Used for the button and for the hidden input, so both carry the same name.
  const label = t(($) => $.plugins.publish.upload)
  return (
    <div className="flex items-center gap-4 py-3 pr-3 pl-4">
      <p className="min-w-0 flex-1 text-caption text-pretty text-muted-foreground">
        {t(($) => $.plugins.publish.hint)}
      </p>
      <Button
        variant="outline"
        size="sm"
        disabled={!canManage}
        loading={isPending}
        onClick={() => chooser.current?.click()}
      >
        <Upload />
        {label}
      </Button>
      <input
        ref={chooser}
        type="file"
        accept=".zip,application/zip"
        aria-label={label}
        hidden
        onChange={({ currentTarget }) => {
          // The file must be taken out before the next step, because resetting the value also
          // empties the input's list of files. It is undefined if nothing was chosen, and then no
          // upload starts.
          const [file] = currentTarget.files ?? []
          // Otherwise choosing the same file again would not fire a change event.
          currentTarget.value = ''
          if (file) void upload(file)
        }}
      />
    </div>
  )
}
