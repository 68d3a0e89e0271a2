import { useT } from '@quorvel/core/lib/use-t.ts'
import { MessagesSquare } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: agents in outside chat services
export default function ChannelsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={MessagesSquare} title={t(($) => $.page.tabs.channels)} />
}
