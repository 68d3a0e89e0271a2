/*
 * Shows the thinking picker as a labelled property, or nothing if there is neither a level to
 * choose nor a stored one to clear. `useThinkingChoice` decides this from the model and the stored
 * value.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ObjectProperty } from '../../../layout/object-page/object-panel.tsx'
import { ThinkingPicker } from './thinking-picker.tsx'
import { useThinkingChoice, type ModelOfRuntime } from './use-thinking-choice.ts'

export interface ThinkingPropRowProps extends ModelOfRuntime {
  value: string
  canEdit: boolean
  onChange: (value: string) => unknown
}

/** The row for the thinking level in an agent's properties panel. */
export function ThinkingPropRow({ value, canEdit, onChange, ...model }: ThinkingPropRowProps) {
  const { t } = useT('agents')
  // `model` is the object with all the remaining props, not just the model's id. The hook must
  // stay above the early return, because React needs the same hooks on each render.
  const { isShown, levels, allowClear } = useThinkingChoice(model, value)
  if (!isShown) return null
  return (
    <ObjectProperty label={t(($) => $.inspector.prop_thinking)}>
      <ThinkingPicker {...{ value, levels, canEdit, allowClear, onChange }} />
    </ObjectProperty>
  )
}
