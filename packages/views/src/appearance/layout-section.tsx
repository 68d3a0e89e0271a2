/*
 * Shows the settings for density, reduced motion and high contrast. The controls keep no state of
 * their own: they display the values of the appearance store, and each change is written straight
 * back to it. There is therefore no save step, and a change made elsewhere in the store shows up
 * here as well.
 */
import { DENSITIES } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { SettingsCard } from '../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../settings/blocks/settings-section.tsx'

export function LayoutSection() {
  const { t } = useT('settings')
  // Called without a selector, so the section renders again on every change of the store.
  const { density, reduceMotion, highContrast, set } = useAppearanceStore()
  // These labels are constants because each is used twice: as the visible text of the row and as
  // the label of the control in it.
  const densityLabel = t(($) => $.appearance.density.title)
  const motionLabel = t(($) => $.appearance.reduce_motion.title)
  const contrastLabel = t(($) => $.appearance.high_contrast.title)
  // The ids in `DENSITIES` are also translation keys, next to `title` and `description`. A new
  // density therefore needs a text under its id.
  return (
    <SettingsSection anchor="layout" title={t(($) => $.appearance.layout.title)}>
      <SettingsCard>
        <SettingsRow
          anchor="density"
          label={densityLabel}
          description={t(($) => $.appearance.density.description)}
          size="select-wide"
        >
          <SegmentedToggle
            label={densityLabel}
            options={DENSITIES.map((id) => [id, t(($) => $.appearance.density[id])] as const)}
            value={density}
            onChange={(next) => set({ density: next })}
          />
        </SettingsRow>
        <SettingsRow
          anchor="reduce-motion"
          label={motionLabel}
          description={t(($) => $.appearance.reduce_motion.description)}
        >
          <Switch
            aria-label={motionLabel}
            checked={reduceMotion}
            onCheckedChange={(next) => set({ reduceMotion: next })}
          />
        </SettingsRow>
        <SettingsRow
          anchor="high-contrast"
          label={contrastLabel}
          description={t(($) => $.appearance.high_contrast.description)}
        >
          <Switch
            aria-label={contrastLabel}
            checked={highContrast}
            onCheckedChange={(next) => set({ highContrast: next })}
          />
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  )
}
