import type { PluginConfigField, PluginInstallation } from '@quorvel/core/api/endpoints/plugins.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useConfigurePlugin } from '@quorvel/core/plugins/plugin-mutations.ts'
import { pluginInstallationsOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState, type SyntheticEvent } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { ConfigField, type ConfigValue } from './config-field.tsx'
import { PluginCardPart } from './plugin-card-part.tsx'

interface ConfigFormProps {
  wsId: string
  installation: PluginInstallation
  canManage: boolean
}

/** The settings form that a plugin's manifest describes. No code of the plugin runs here. */
export function ConfigForm(props: ConfigFormProps) {
  return props.installation.config_schema.length > 0 && <Form {...props} />
}

function Form({ wsId, installation, canManage }: ConfigFormProps) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const client = useQueryClient()
  const configure = useConfigurePlugin(wsId, installation.id)
  const configOf = ({ config }: PluginInstallation) => config as Record<string, ConfigValue>
  const { draft: values, edit, isEdited, isSaving, save } = useMergedDraft(configOf(installation))
  const [secrets, setSecrets] = useState<Record<string, string>>({})

  const handleSave = async (event: SyntheticEvent) => {
    event.preventDefault()
    if (isSaving) return
    // The server never returns secrets. An empty field keeps the stored one.
    const typed = Object.fromEntries(Object.entries(secrets).filter(([, secret]) => secret !== ''))
    const isDone = await report(
      () =>
        save(
          (merged) => configure({ ...merged, ...typed }),
          async () => {
            // Not every server tells when somebody else has changed the settings.
            const { plugins } = await client.fetchQuery({ ...pluginInstallationsOptions(wsId), staleTime: 0 })
            return configOf(plugins.find(({ id }) => id === installation.id) ?? installation)
          },
        ),
      t(($) => $.plugins.action_failed),
    )
    if (!isDone) return
    setSecrets({})
    toast.success(t(($) => $.plugins.config.saved))
  }
  const set = (field: PluginConfigField, value: ConfigValue) => edit((held) => ({ ...held, [field.key]: value }))
  return (
    <PluginCardPart title={t(($) => $.plugins.config.title)}>
      <form
        className="flex max-w-lg flex-col items-start gap-4"
        onSubmit={(event) => void handleSave(event)}
        {...(!isEdited && Object.keys(secrets).length === 0 && KEEPS_TEXT)}
      >
        {installation.config_schema.map((field) => (
          <ConfigField
            key={field.key}
            field={field}
            value={values[field.key]}
            secret={secrets[field.key] ?? ''}
            isSecretSet={installation.configured_secrets.includes(field.key)}
            disabled={!canManage}
            readOnly={isSaving}
            onChange={(value) => set(field, value)}
            onSecretChange={(secret) => setSecrets((held) => ({ ...held, [field.key]: secret }))}
          />
        ))}
        <Button type="submit" variant="outline" size="sm" disabled={!canManage} loading={isSaving}>
          {t(($) => $.plugins.config.save)}
        </Button>
      </form>
    </PluginCardPart>
  )
}
