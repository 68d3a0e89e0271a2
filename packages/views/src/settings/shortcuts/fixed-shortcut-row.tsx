import type { ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'

/** Row for a shortcut that can't be changed. */
export const FixedShortcutRow = ({ label, chord }: { label: string; chord: ShortcutChord }) => (
  <SettingsRow label={label}>
    <ShortcutKeycaps shortcut={chord} layout="split" />
  </SettingsRow>
)
