import { useT } from '@quorvel/core/lib/use-t.ts'
import { Plug } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the apps that agents may use
export default function AppsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Plug} title={t(($) => $.nav.apps)} />
}
