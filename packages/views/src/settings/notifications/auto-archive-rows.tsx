/*
 * Draws the select for automatic archiving and, below it, checkboxes for the single actions. Both
 * are views of one preference map: the preset and the list of switched-on actions are worked out
 * from it on each render, and a choice in either goes back through `save` as a new set of entries.
 * The only local state is a flag that holds the checkboxes open, so what is shown after a change
 * depends on the map that the parent hands down next.
 */
import {
  AUTO_ARCHIVE_GROUPS,
  AUTO_ARCHIVE_PRESET_ORDER,
  AUTO_ARCHIVE_PRESETS,
  autoArchiveActionsOn,
  autoArchivePreferences,
  autoArchivePreset,
  type AutoArchivePreset,
  type PreferenceMap,
} from '@quorvel/core/inbox/preferences/preference-table.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import {
  Select,
  SelectContent,
  SelectItem,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from '@quorvel/ui/components/select.tsx'
import { useState } from 'react'
import { SettingsRow } from '../blocks/settings-row.tsx'

interface AutoArchiveRowsProps {
  preferences: PreferenceMap
  /**
   * Gets the entries built from the switched-on actions, without the user's other preferences.
   * Merging them with the rest is left to the parent.
   */
  save: (entries: PreferenceMap) => void
}

/** Selects which of the user's actions on an issue archive its notification. */
export function AutoArchiveRows({ preferences, save }: AutoArchiveRowsProps) {
  const { t } = useT('settings')
  // Keeps the custom options visible even if the selected ones match a preset.
  const [isCustom, setCustom] = useState(false)
  // No preset name is kept here. The preset is recognised from the preferences themselves, so when
  // a refused change is taken back in the map, the select follows without extra code.
  const choice = isCustom ? 'custom' : autoArchivePreset(preferences)
  const on = autoArchiveActionsOn(preferences)
  const label = t(($) => $.notifications.leaving.auto_label)

  const choose = (next: AutoArchivePreset | 'custom' | null) => {
    if (next === null) return
    // Choosing a preset also clears the flag, which closes the checkboxes again.
    setCustom(next === 'custom')
    // Opening the custom options saves nothing. The actions in force stay as they are until a
    // checkbox is clicked.
    if (next !== 'custom') save(autoArchivePreferences(AUTO_ARCHIVE_PRESETS[next]))
  }
  // These labels are for the closed select. The open list draws its own texts, and its last entry
  // uses `custom_item` instead of `custom`, so the two can be worded differently.
  const items = [...AUTO_ARCHIVE_PRESET_ORDER, 'custom' as const].map((value) => ({
    value,
    label: t(($) => $.notifications.leaving.auto_presets[value]),
  }))
  return (
    <>
      <SettingsRow
        anchor="auto_archive_completed"
        label={label}
        description={t(($) => $.notifications.leaving.auto_description)}
        size="select-wide"
      >
        <Select items={items} value={choice} onValueChange={choose}>
          <SelectTrigger aria-label={label}>
            <SelectValue />
          </SelectTrigger>
          <SelectContent align="end">
            {AUTO_ARCHIVE_PRESET_ORDER.map((preset) => (
              <SelectItem key={preset} value={preset}>
                {t(($) => $.notifications.leaving.auto_presets[preset])}
                {preset === 'handled' && (
                  <Badge variant="secondary">{t(($) => $.notifications.leaving.auto_recommended)}</Badge>
                )}
              </SelectItem>
            ))}
            <SelectSeparator />
            <SelectItem value="custom">{t(($) => $.notifications.leaving.auto_presets.custom_item)}</SelectItem>
          </SelectContent>
        </Select>
      </SettingsRow>
      {choice === 'custom' && (
        <div className="grid gap-3 px-4 py-3">
          {AUTO_ARCHIVE_GROUPS.map(({ key, actions }) => (
            <fieldset key={key} className="flex flex-wrap items-center gap-1.5">
              <legend className="mb-1.5 text-caption text-muted-foreground">
                {t(($) => $.notifications.leaving.auto_groups[key])}
              </legend>
              {actions.map((action) => (
                <label
                  key={action.key}
                  className="flex h-7 cursor-pointer items-center gap-2 rounded-button border border-border px-2.5 text-label font-normal not-has-data-checked:text-muted-foreground hover:bg-surface-hover"
                >
                  <Checkbox
                    checked={on.includes(action.key)}
                    onCheckedChange={() => {
                      // The checkboxes may be open only because the actions match no preset. If
                      // this click makes them match one, the derived choice would change to it and
                      // the checkboxes would vanish under the pointer, so the flag is set first.
                      setCustom(true)
                      save(autoArchivePreferences(toggled(on, action.key)))
                    }}
                  />
                  {t(($) => $.notifications.leaving.auto_actions[action.label])}
                </label>
              ))}
            </fieldset>
          ))}
        </div>
      )}
    </>
  )
}
