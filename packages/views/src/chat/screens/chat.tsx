import { useT } from '@quorvel/core/lib/use-t.ts'
import { MessageSquare } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the conversations with agents
export default function ChatScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={MessageSquare} title={t(($) => $.nav.chat)} />
}
