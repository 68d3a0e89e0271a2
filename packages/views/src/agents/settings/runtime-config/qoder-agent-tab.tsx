import { useReadAgent } from '@quorvel/core/agents/agent-list.ts'
import { qoderAgentId, qoderDefaultRepository } from '@quorvel/core/agents/builder/qoder-config.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { isSameValue } from '@quorvel/core/lib/is-same-value.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useEffect, useEffectEvent, useId } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../../platform/use-reported-change.ts'
import { RepositoryInput } from '../../../runtimes/qoder/repository-input.tsx'
import { QoderAgentSelect } from './qoder-agent-select.tsx'
import type { RuntimeConfigTabProps } from './runtime-config-tab.tsx'

type Config = Record<string, unknown>
const noConfig: Config = {}

/** The configuration without a default repository that has no address. */
function cleaned(config: Config): Config {
  const { url, ref } = qoderDefaultRepository(config)
  return { ...omit(config, ['repository']), ...(url.trim() && { repository: { url: url.trim(), ref: ref.trim() } }) }
}

/** Settings for an agent that runs on the hosted service: the service's agent, and the default repository. */
export function QoderAgentTab({
  agent,
  onSave,
  onDirtyChange,
  canEdit = true,
}: RuntimeConfigTabProps & { canEdit?: boolean }) {
  const { t } = useT('runtimes')
  const report = useReportedChange()
  const [urlId, refId] = [useId(), useId()]
  const readAgent = useReadAgent(agent)
  const saved = agent.runtime_config ?? noConfig
  const { draft: config, isSaving, edit, save } = useMergedDraft(saved)
  const agentId = qoderAgentId(config)
  const repository = qoderDefaultRepository(config)
  const changeRepository = (changes: Partial<typeof repository>) =>
    edit((held) => ({ ...held, repository: { ...qoderDefaultRepository(held), ...changes } }))
  const isDirty = !isSameValue(cleaned(config), cleaned(saved))
  const tellDirty = useEffectEvent((dirty: boolean) => onDirtyChange(dirty))
  useEffect(() => tellDirty(isDirty), [isDirty])

  const handleSave = async () => {
    if (!isDirty || !agentId || isSaving || !canEdit) return
    const isDone = await report(
      () =>
        save(
          (merged) => onSave({ runtime_config: cleaned(merged) }),
          async () => (await readAgent()).runtime_config ?? noConfig,
        ),
      t(($) => $.qoder.agent_save_failed),
    )
    if (isDone) toast.success(t(($) => $.qoder.agent_saved))
  }
  const isLocked = isSaving || !canEdit
  return (
    <form
      className="flex flex-col gap-5"
      onSubmit={(event) => {
        event.preventDefault()
        void handleSave()
      }}
    >
      <QoderAgentSelect
        value={agentId}
        disabled={isLocked}
        onChange={(id) => edit((held) => ({ ...held, qoder_agent_id: id }))}
      />
      <fieldset className="flex flex-col gap-4 rounded-card border border-surface-border p-4">
        <legend className="px-1 text-label">{t(($) => $.qoder.default_repository)}</legend>
        <Field>
          <FieldLabel htmlFor={urlId}>{t(($) => $.qoder.github_url)}</FieldLabel>
          <RepositoryInput
            id={urlId}
            value={repository.url}
            disabled={!canEdit}
            readOnly={isSaving}
            onValueChange={(next) => changeRepository({ url: next })}
          />
        </Field>
        <Field>
          <FieldLabel htmlFor={refId}>{t(($) => $.qoder.default_branch)}</FieldLabel>
          <Input
            id={refId}
            value={repository.ref}
            disabled={!canEdit || !repository.url.trim()}
            readOnly={isSaving}
            placeholder={t(($) => $.qoder.default_branch_placeholder)}
            onValueChange={(next) => changeRepository({ ref: next })}
          />
        </Field>
        <FieldDescription>{t(($) => $.qoder.default_repository_hint)}</FieldDescription>
      </fieldset>
      <Button
        type="submit"
        size="sm"
        className="self-end"
        loading={isSaving}
        disabled={isLocked || !isDirty || !agentId}
      >
        {isSaving ? t(($) => $.qoder.working) : t(($) => $.qoder.save_agent)}
      </Button>
    </form>
  )
}
