import { useT } from '@quorvel/core/lib/use-t.ts'
import { SlidersHorizontal } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: language, time zone and habits
export default function PreferencesTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={SlidersHorizontal} title={t(($) => $.page.tabs.preferences)} />
}
