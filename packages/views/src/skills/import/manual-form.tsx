import { api } from '@quorvel/core/api/client.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useId, useState } from 'react'
import { FormTextCopy } from '../../editor/unsaved-text/form-text-copy.tsx'
import { SkillFormError, useCreateSkill } from './use-create-skill.tsx'

interface SkillFormProps {
  onCreated: (skill: Skill) => void
  onCancel: () => void
}

export function ManualForm({ onCreated, onCancel }: SkillFormProps) {
  const { t } = useT('skills')
  const [name, setName] = useState('')
  const [description, setDescription] = useState('')
  const ids = { name: useId(), hint: useId(), description: useId() }
  const { create, isCreating, error, clearError } = useCreateSkill({
    request: () => api.createSkill({ name: name.trim(), description: description.trim() }),
    successText: t(($) => $.create.manual.toast_created),
    onCreated,
  })
  const submit = () => name.trim() !== '' && void create()
  return (
    <>
      <div className="flex flex-col gap-4">
        <Field>
          <FieldLabel htmlFor={ids.name}>{t(($) => $.create.manual.name_label)}</FieldLabel>
          <Input
            id={ids.name}
            value={name}
            aria-describedby={ids.hint}
            placeholder={t(($) => $.create.manual.name_placeholder)}
            className="font-mono"
            onChange={(event) => {
              setName(event.target.value)
              clearError()
            }}
            onKeyDown={(event) => event.key === 'Enter' && !isImeComposing(event.nativeEvent) && submit()}
          />
          <FieldDescription id={ids.hint}>{t(($) => $.create.manual.name_hint)}</FieldDescription>
        </Field>
        <Field>
          <FieldLabel htmlFor={ids.description}>{t(($) => $.create.manual.description_label)}</FieldLabel>
          <Textarea
            id={ids.description}
            rows={3}
            value={description}
            placeholder={t(($) => $.create.manual.description_placeholder)}
            onChange={(event) => setDescription(event.target.value)}
          />
          <FormTextCopy id="skill/new" saved="" text={description} />
        </Field>
        <SkillFormError
          error={error}
          fallback={t(($) => $.create.manual.fallback_error)}
          conflictHint={t(($) => $.create.manual.name_conflict_hint)}
        />
      </div>
      <DialogFooter>
        <Button variant="outline" disabled={isCreating} onClick={onCancel}>
          {t(($) => $.create.manual.cancel)}
        </Button>
        <Button loading={isCreating} disabled={name.trim() === ''} onClick={submit}>
          {isCreating ? t(($) => $.create.manual.submitting) : t(($) => $.create.manual.submit)}
        </Button>
      </DialogFooter>
    </>
  )
}
