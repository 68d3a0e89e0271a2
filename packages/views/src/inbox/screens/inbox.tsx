import { useT } from '@quorvel/core/lib/use-t.ts'
import { Inbox } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the notifications, and what the selected one is about
export default function InboxScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Inbox} title={t(($) => $.nav.inbox)} />
}
