import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bell } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: what reaches the inbox, and how it leaves
export default function NotificationsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Bell} title={t(($) => $.page.tabs.notifications)} />
}
