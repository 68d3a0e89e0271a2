import { useT } from '@quorvel/core/lib/use-t.ts'
import { Layers } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: all saved views of the workspace
export default function AllViewsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Layers} title={t(($) => $.nav.views)} />
}
