import { useT } from '@quorvel/core/lib/use-t.ts'
import { Palette } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: colour mode, themes, fonts and density
export default function AppearanceTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Palette} title={t(($) => $.page.tabs.appearance)} />
}
