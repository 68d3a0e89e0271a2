import { useT } from '@quorvel/core/lib/use-t.ts'
import { ListPlus } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: fields that the team adds to its issues
export default function PropertiesTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={ListPlus} title={t(($) => $.page.tabs.properties)} />
}
