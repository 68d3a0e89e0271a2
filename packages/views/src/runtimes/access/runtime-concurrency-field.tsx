import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { MAX_CONCURRENT_TASKS, parseRuntimeConcurrencyDraft } from '@quorvel/core/runtimes/runtime-access.ts'
import { useUpdateRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useState } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

interface RuntimeConcurrencyFieldProps {
  runtime: AgentRuntime
  canEdit: boolean
}

/** Sets how many runs a runtime may execute at the same time, across all its agents. */
export function RuntimeConcurrencyField({ runtime, canEdit }: RuntimeConcurrencyFieldProps) {
  const { t } = useT('runtimes')
  const showFailure = useFailureToast()
  const { mutateAsync: update, isPending } = useUpdateRuntime(useWorkspaceId())
  const saved = runtime.max_concurrent_tasks ?? null
  const savedText = saved === null ? '' : String(saved)
  const [text, setText] = useState(savedText)
  const [lastSaved, setLastSaved] = useState(saved)
  if (lastSaved !== saved) {
    setLastSaved(saved)
    setText(savedText)
  }

  if (!canEdit)
    return (
      <div className="flex min-h-8 items-center text-caption tabular-nums">
        {saved ?? t(($) => $.detail.concurrency_none)}
      </div>
    )

  async function commit(field: HTMLInputElement) {
    // A number input reports invalid text as an empty value. Don't treat that as removing the limit.
    const cap = field.validity.badInput ? undefined : parseRuntimeConcurrencyDraft(field.value)
    if (cap === undefined) {
      // The browser keeps showing invalid text until the value changes, so clear it first.
      field.value = ''
      field.value = savedText
      setText(savedText)
    }
    if (cap === undefined || cap === saved || isPending) return
    try {
      await update({ runtimeId: runtime.id, patch: { max_concurrent_tasks: cap } })
    } catch (error) {
      setText(savedText)
      showFailure(
        error,
        t(($) => $.detail.toast_concurrency_failed),
      )
    }
  }

  return (
    <div className="flex flex-col gap-1 py-1">
      <Input
        type="number"
        inputMode="numeric"
        min={1}
        max={MAX_CONCURRENT_TASKS}
        className="h-(--button-height-sm)"
        placeholder={t(($) => $.detail.concurrency_none)}
        aria-label={t(($) => $.detail.concurrency_title)}
        readOnly={isPending}
        value={text}
        onChange={(event) => setText(event.target.value)}
        onBlur={(event) => void commit(event.currentTarget)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
          event.preventDefault()
          void commit(event.currentTarget)
        }}
      />
      <p className="text-caption text-pretty text-muted-foreground">
        {t(($) => $.detail.concurrency_hint, { min: 1, max: MAX_CONCURRENT_TASKS })}
      </p>
    </div>
  )
}
