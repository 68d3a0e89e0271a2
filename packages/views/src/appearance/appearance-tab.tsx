/*
 * Puts together the appearance page of the settings from separate sections and adds a reset button
 * to its heading. The sections receive no props from here, so a new section only has to be placed
 * in the list. The reset button works directly on the appearance store.
 */
import { isDefaultAppearance } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { RotateCcw } from 'lucide-react'
import { SettingsTab } from '../settings/blocks/settings-tab.tsx'
import { ColorSection } from './color-section.tsx'
import { ThemeOptionsSection } from './options/theme-options-section.tsx'
import { ContentTextSection } from './text/content-text-section.tsx'
import { InterfaceTextSection } from './text/interface-text-section.tsx'
import { LayoutSection } from './layout-section.tsx'

/**
 * The settings for the application's appearance on this device. Changes take effect immediately, so no preview is
 * needed.
 */
export function AppearanceTab() {
  const { t } = useT('settings')
  return (
    <SettingsTab title={t(($) => $.page.tabs.appearance)} scope="device" actions={<ResetButton />}>
      <ColorSection />
      <ThemeOptionsSection />
      <InterfaceTextSection />
      <ContentTextSection />
      <LayoutSection />
    </SettingsTab>
  )
}

function ResetButton() {
  const { t } = useT('settings')
  // The comparison with the defaults runs as the selector, so the button renders again only when
  // the answer changes, not at each step of a slider.
  const isDefault = useAppearanceStore(isDefaultAppearance)
  const reset = useAppearanceStore((state) => state.reset)
  return (
    <Button variant="ghost" size="sm" disabled={isDefault} onClick={reset}>
      <RotateCcw size={14} />
      {t(($) => $.appearance.reset)}
    </Button>
  )
}
