/*
 * Lets the user choose a service tier for an agent from the tiers of its model, optionally with an
 * explicit "Standard" entry. The caller owns the value; only the open state lives here. Each
 * choice, including clearing, runs through the same function, which closes the popup and passes on
 * a changed value.
 */
import { STANDARD_SERVICE_TIER } from '@quorvel/core/agents/model-capabilities.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RuntimeModel } from '@quorvel/core/runtimes/runtime-models.ts'
import { Gauge } from 'lucide-react'
import { useState } from 'react'
import { PickerItem } from '../../../pickers/picker-item.tsx'
import { ClearRow, handOn, SettingPicker } from './setting-picker.tsx'

type ServiceTiers = NonNullable<RuntimeModel['service_tiers']>

interface ServiceTierPickerProps {
  /** The selected tier's id. Empty if none is selected. */
  value: string
  /** The tiers that the model supports. */
  tiers: ServiceTiers
  /** Whether the agent program accepts "Standard" as an explicit value. */
  supportsExplicitStandard: boolean
  /**
   * If false, the value is shown as plain text without a popup.
   */
  canEdit: boolean
  /** Saves the selected tier. It may return a promise. The caller must show errors. */
  onChange: (value: string) => unknown
}

export function ServiceTierPicker({
  value,
  tiers,
  supportsExplicitStandard,
  canEdit,
  onChange,
}: ServiceTierPickerProps) {
  const { t } = useT('agents')
  const [open, setOpen] = useState(false)
  const standard = {
    id: STANDARD_SERVICE_TIER,
    name: t(($) => $.pickers.service_tier_standard),
    description: t(($) => $.pickers.service_tier_standard_description),
  }
  // Puts the translated entry first and removes the model's own entry with the same id, because
  // duplicates would share a React key and both appear selected.
  const options: ServiceTiers = supportsExplicitStandard
    ? [standard, ...tiers.filter(({ id }) => id !== STANDARD_SERVICE_TIER)]
    : tiers
  // A value that isn't among the options is shown as its raw id, as is a tier with an empty name.
  // An empty value shows the default text.
  const text = options.find(({ id }) => id === value)?.name || value || t(($) => $.pickers.service_tier_default)
  const choose = (next: string) => {
    setOpen(false)
    // `handOn` absorbs a rejected save, so the promise can be left without a handler here.
    if (next !== value) void handOn(onChange, next)
  }
  return (
    <SettingPicker
      variant="field"
      showLabel={false}
      canEdit={canEdit}
      label={t(($) => $.inspector.prop_speed)}
      hint={t(($) => $.pickers.service_tier_tooltip, { value: text })}
      icon={<Gauge />}
      value={text}
      open={open}
      onOpenChange={setOpen}
    >
      {options.map(({ id, name, description }) => (
        <PickerItem key={id} selected={id === value} onClick={() => choose(id)}>
          <span className="flex min-w-0 flex-col">
            <span className="truncate">{name || id}</span>
            {description && <span className="text-caption text-muted-foreground">{description}</span>}
          </span>
        </PickerItem>
      ))}
      {value !== '' && (
        <ClearRow follows={options.length > 0}>
          <PickerItem emptyValue tooltip={t(($) => $.pickers.service_tier_clear_title)} onClick={() => choose('')}>
            {t(($) => $.pickers.service_tier_clear)}
          </PickerItem>
        </ClearRow>
      )}
    </SettingPicker>
  )
}
