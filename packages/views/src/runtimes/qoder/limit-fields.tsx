import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId } from 'react'

interface Limits {
  maxConcurrency: number
  runTimeoutMinutes: number
}

/** Form state for the limits. Text that isn't a number counts as 0. */
export function useLimits(saved: Limits) {
  const { draft, change } = useMergedDraft({
    concurrency: String(saved.maxConcurrency),
    timeout: String(saved.runTimeoutMinutes),
  })
  const { concurrency, timeout } = draft
  const limits: Limits = { maxConcurrency: Number(concurrency) || 0, runTimeoutMinutes: Number(timeout) || 0 }
  const { maxConcurrency, runTimeoutMinutes } = limits
  return {
    limits,
    isValid: maxConcurrency >= 1 && maxConcurrency <= 10 && runTimeoutMinutes >= 5 && runTimeoutMinutes <= 240,
    fields: { ...draft, change },
  }
}

interface LimitFieldsProps {
  fields: ReturnType<typeof useLimits>['fields']
  readOnly: boolean
  hasHints?: boolean
}

export function LimitFields({ fields, readOnly, hasHints = false }: LimitFieldsProps) {
  const { t } = useT('runtimes')
  const id = useId()
  return (
    <>
      <Field>
        <FieldLabel htmlFor={`${id}-runs`}>{t(($) => $.qoder.concurrency)}</FieldLabel>
        <Input
          id={`${id}-runs`}
          type="number"
          required
          min={1}
          max={10}
          step={1}
          readOnly={readOnly}
          value={fields.concurrency}
          onChange={(event) => fields.change({ concurrency: event.target.value })}
        />
        {hasHints && <FieldDescription>{t(($) => $.qoder.concurrency_hint)}</FieldDescription>}
      </Field>
      <Field>
        <FieldLabel htmlFor={`${id}-minutes`}>{t(($) => $.qoder.run_timeout)}</FieldLabel>
        <Input
          id={`${id}-minutes`}
          type="number"
          required
          min={5}
          max={240}
          step={5}
          readOnly={readOnly}
          value={fields.timeout}
          onChange={(event) => fields.change({ timeout: event.target.value })}
        />
        {hasHints && <FieldDescription>{t(($) => $.qoder.run_timeout_hint)}</FieldDescription>}
      </Field>
    </>
  )
}
