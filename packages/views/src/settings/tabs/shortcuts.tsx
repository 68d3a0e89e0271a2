import { useT } from '@quorvel/core/lib/use-t.ts'
import { Keyboard } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the keys of every action
export default function ShortcutsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Keyboard} title={t(($) => $.page.tabs.shortcuts)} />
}
