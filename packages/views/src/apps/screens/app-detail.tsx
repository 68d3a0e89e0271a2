import { useT } from '@quorvel/core/lib/use-t.ts'
import { Plug } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: an app with its accounts and tools
export default function AppDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Plug} title={t(($) => $.tab.app)} />
}
