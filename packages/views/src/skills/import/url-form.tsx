import { api } from '@quorvel/core/api/client.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { detectImportSource, IMPORT_SOURCES, type ImportSource } from '@quorvel/core/skills/import-source.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Download } from 'lucide-react'
import { useId, useState } from 'react'
import { openExternal } from '../../platform/open-external.ts'
import { useOriginTypeLabel } from '../skill-origin.tsx'
import { SkillFormError, useCreateSkill } from './use-create-skill.tsx'

const exampleHub = 'skills.example:8080'

/** The form of a skill's URL path on each source, shown as an example. */
const examplePath: Record<ImportSource, string> = {
  clawhub: '/owner/skill',
  skills_sh: '/owner/repo/skill',
  github: '/owner/repo',
  skillhub: '/space/global/skill',
}

const browseUrl = (source: ImportSource, host: string) =>
  source === 'skillhub' ? `http://${host}/search` : `https://${host}/`

interface UrlFormProps {
  onCreated: (skill: Skill) => void
  onCancel: () => void
}

export function UrlForm({ onCreated, onCancel }: UrlFormProps) {
  const { t } = useT('skills')
  const labelOf = useOriginTypeLabel()
  const fieldId = useId()
  const [address, setAddress] = useState('')
  const sources = useConfigStore((config) => config.skillSources)
  const source = detectImportSource(address, sources)
  const { create, isCreating, error, clearError } = useCreateSkill({
    request: () => api.importSkill({ url: address.trim() }),
    successText: t(($) => $.create.url.toast_imported),
    onCreated,
  })
  const submit = () => address.trim() !== '' && void create()
  const importing = source ? t(($) => $.create.url[`importing_${source}`]) : t(($) => $.create.url.importing)
  return (
    <>
      <div className="flex flex-col gap-4">
        <Field>
          <FieldLabel htmlFor={fieldId}>{t(($) => $.create.url.url_label)}</FieldLabel>
          <Input
            id={fieldId}
            value={address}
            spellCheck={false}
            placeholder={`${sources.skillhub ?? exampleHub}/space/global/redmine-issue-workflow`}
            className="font-mono"
            onChange={(event) => {
              setAddress(event.target.value)
              clearError()
            }}
            onKeyDown={(event) => event.key === 'Enter' && !isImeComposing(event.nativeEvent) && submit()}
          />
        </Field>
        <div className="flex flex-col gap-2">
          <p className="text-caption text-muted-foreground">{t(($) => $.create.url.supported_sources)}</p>
          <div className="grid gap-2 sm:grid-cols-2">
            {IMPORT_SOURCES.map((kind) => {
              const host = sources[kind]
              return (
                host && (
                  <SourceCard
                    key={kind}
                    label={labelOf(kind)}
                    example={host + examplePath[kind]}
                    browseUrl={browseUrl(kind, host)}
                    active={kind === source}
                  />
                )
              )
            })}
          </div>
        </div>
        <SkillFormError
          error={error}
          fallback={t(($) => $.create.url.fallback_error)}
          conflictHint={t(($) => $.create.url.name_conflict_hint)}
        />
      </div>
      <DialogFooter>
        <Button variant="outline" disabled={isCreating} onClick={onCancel}>
          {t(($) => $.create.url.cancel)}
        </Button>
        <Button loading={isCreating} disabled={address.trim() === ''} onClick={submit}>
          <Download />
          {isCreating ? importing : t(($) => $.create.url.import)}
        </Button>
      </DialogFooter>
    </>
  )
}

interface SourceCardProps {
  label: string
  /** An example URL of a skill on this source. */
  example: string
  browseUrl: string
  /** Whether the URL that the user has typed belongs to this source. */
  active: boolean
}

const SourceCard = ({ label, example, browseUrl: url, active }: SourceCardProps) => (
  <div
    data-active={active || undefined}
    className={cn(
      'flex min-w-0 flex-col items-start gap-0.5 rounded-card border border-surface-border bg-surface px-3 py-2',
      'data-active:border-foreground data-active:bg-accent',
    )}
  >
    <span className="text-label">{label}</span>
    <button
      type="button"
      onClick={() => openExternal(url)}
      className="max-w-full truncate rounded-xs font-mono text-caption text-muted-foreground underline-offset-3 hover:text-foreground hover:underline"
    >
      {example}
    </button>
  </div>
)
