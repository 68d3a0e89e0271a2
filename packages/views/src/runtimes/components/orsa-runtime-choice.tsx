/*
 * Lets the user choose a runtime and then one of its models, as one controlled value. Nothing is
 * stored here: each choice goes to `onChange` as a complete pair, and the new selection shows once
 * the caller passes it back in `value`. The runtime comes either from a plain list of rows or from
 * the shared picker, and both go through the same function, which decides whether the model is
 * kept. The model field stays disabled until a runtime is chosen.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayName } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { ModelDropdown } from '../../agents/create/model-dropdown.tsx'
import { RuntimePicker } from '../../agents/create/runtime-picker.tsx'
import { ProviderLogo } from './provider-logo.tsx'

export interface OrsaChoice {
  /** Empty while no runtime is chosen. */
  runtimeId: string
  /** Empty for the runtime's default model. */
  model: string
}

interface OrsaRuntimeChoiceProps {
  runtimes: readonly AgentRuntime[]
  workspaceSlug?: string
  /**
   * Passed only to the dropdown. The list shows no loading state and is simply empty without
   * runtimes.
   */
  runtimesLoading?: boolean
  currentUserId?: string | null
  value: OrsaChoice
  onChange: (value: OrsaChoice) => void
  disabled?: boolean
  layout?: 'dropdown' | 'list'
}

export function OrsaRuntimeChoice({
  runtimes,
  workspaceSlug,
  runtimesLoading = false,
  currentUserId = null,
  value,
  onChange,
  disabled = false,
  layout = 'dropdown',
}: OrsaRuntimeChoiceProps) {
  const { runtimeId, model } = value
  // Undefined while nothing is chosen or if the chosen runtime is not in the list. The model field
  // is then told that the runtime is not online.
  const chosen = runtimes.find(({ id }) => id === runtimeId)
  // Each runtime has its own models, so another runtime resets the model.
  const choose = (id: string) => onChange({ runtimeId: id, model: id === runtimeId ? model : '' })
  return (
    <div className="flex flex-col gap-4">
      {layout === 'list' ? (
        <div className="flex max-h-60 flex-col gap-1.5 overflow-y-auto p-0.5">
          {runtimes.map((runtime) => (
            <CompactRuntimeRow
              key={runtime.id}
              runtime={runtime}
              selected={runtime.id === runtimeId}
              disabled={disabled}
              onSelect={() => choose(runtime.id)}
            />
          ))}
        </div>
      ) : (
        <RuntimePicker
          runtimes={runtimes}
          runtimesLoading={runtimesLoading}
          members={[]}
          currentUserId={currentUserId}
          selectedRuntimeId={runtimeId}
          disabled={disabled}
          onSelect={choose}
        />
      )}
      <ModelDropdown
        workspaceSlug={workspaceSlug}
        runtimeId={runtimeId || null}
        runtimeOnline={chosen?.status === 'online'}
        value={model}
        disabled={disabled || runtimeId === ''}
        onChange={(next) => onChange({ runtimeId, model: next })}
      />
    </div>
  )
}

interface CompactRuntimeRowProps {
  runtime: AgentRuntime
  selected: boolean
  onSelect: () => void
  disabled?: boolean
}

/**
 * A toggle button rather than a radio button: `aria-pressed` carries the selection and also
 * switches the border colour. Clicking the selected row again still calls `onSelect`.
 */
export function CompactRuntimeRow({ runtime, selected, onSelect, disabled = false }: CompactRuntimeRowProps) {
  const { t } = useT('agents')
  // Any status but "online" is shown as offline. The dot is filled or hollow and has a label, so
  // the state doesn't depend on colour.
  const isOnline = runtime.status === 'online'
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      onClick={onSelect}
      className="flex w-full items-center gap-3 rounded-md border border-border px-3 py-2 text-left hover:bg-surface-hover disabled:opacity-50 aria-pressed:border-foreground"
    >
      <ProviderLogo provider={runtime.provider} className="size-5 flex-none" />
      <span className="min-w-0 flex-1">
        <span className="block truncate">{runtimeDisplayName(runtime)}</span>
        <span className="block truncate text-caption text-muted-foreground">{runtime.provider}</span>
      </span>
      <span
        role="img"
        aria-label={isOnline ? t(($) => $.availability.online) : t(($) => $.availability.offline)}
        className={cn('size-2 rounded-full', isOnline ? 'bg-success' : 'border border-faint-foreground')}
      />
    </button>
  )
}
