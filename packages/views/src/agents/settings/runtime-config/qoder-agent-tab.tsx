import { qoderAgentId, qoderDefaultRepository } from '@quorvel/core/agents/builder/qoder-config.ts'
import { api } from '@quorvel/core/api/client.ts'
import { mergeEdit } from '@quorvel/core/drafts/merge-edit.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useEffect, useEffectEvent, useId, useState } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../../platform/use-reported-change.ts'
import { QoderAgentSelect } from './qoder-agent-select.tsx'
import type { RuntimeConfigTabProps } from './runtime-config-tab.tsx'

const storedForm = ({ runtime_config: config }: Agent) => ({
  agentId: qoderAgentId(config),
  ...qoderDefaultRepository(config),
})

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
  const [isSaving, setSaving] = useState(false)
  const stored = storedForm(agent)
  const { draft: form, edit, settle } = useMergedDraft(stored)
  const change = (changes: Partial<typeof form>) => edit((held) => ({ ...held, ...changes }))
  const [url, ref] = [form.url.trim(), form.ref.trim()]
  const isDirty = form.agentId !== stored.agentId || url !== stored.url || ref !== stored.ref
  const tellDirty = useEffectEvent((dirty: boolean) => onDirtyChange(dirty))
  useEffect(() => tellDirty(isDirty), [isDirty])

  const save = async () => {
    if (!isDirty || !form.agentId || isSaving || !canEdit) return
    setSaving(true)
    const isDone = await report(
      async () => {
        // The request replaces all settings, and the cached ones can be outdated after a lost connection.
        const current = await api.getAgent(agent.id)
        const merged = mergeEdit(stored, { agentId: form.agentId, url, ref }, storedForm(current))
        await onSave({
          runtime_config: {
            ...omit(current.runtime_config ?? {}, ['repository']),
            qoder_agent_id: merged.agentId,
            ...(merged.url && { repository: { url: merged.url, ref: merged.ref } }),
          },
        })
      },
      t(($) => $.qoder.agent_save_failed),
    )
    if (isDone) {
      settle(form)
      toast.success(t(($) => $.qoder.agent_saved))
    }
    setSaving(false)
  }
  const isLocked = isSaving || !canEdit
  return (
    <form
      className="flex flex-col gap-5"
      onSubmit={(event) => {
        event.preventDefault()
        void save()
      }}
    >
      <QoderAgentSelect value={form.agentId} disabled={isLocked} onChange={(agentId) => change({ agentId })} />
      <fieldset className="flex flex-col gap-4 rounded-card border border-surface-border p-4">
        <legend className="px-1 text-label">{t(($) => $.qoder.default_repository)}</legend>
        <Field>
          <FieldLabel htmlFor={urlId}>{t(($) => $.qoder.github_url)}</FieldLabel>
          <Input
            id={urlId}
            type="url"
            value={form.url}
            disabled={!canEdit}
            readOnly={isSaving}
            placeholder="https://github.com/owner/repository"
            onValueChange={(next) => change({ url: next })}
          />
        </Field>
        <Field>
          <FieldLabel htmlFor={refId}>{t(($) => $.qoder.default_branch)}</FieldLabel>
          <Input
            id={refId}
            value={form.ref}
            disabled={!canEdit || !url}
            readOnly={isSaving}
            placeholder={t(($) => $.qoder.default_branch_placeholder)}
            onValueChange={(next) => change({ ref: next })}
          />
        </Field>
        <FieldDescription>{t(($) => $.qoder.default_repository_hint)}</FieldDescription>
      </fieldset>
      <Button
        type="submit"
        size="sm"
        className="self-end"
        loading={isSaving}
        disabled={isLocked || !isDirty || !form.agentId}
      >
        {isSaving ? t(($) => $.qoder.working) : t(($) => $.qoder.save_agent)}
      </Button>
    </form>
  )
}
