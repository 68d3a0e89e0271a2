import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleUser } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: what is assigned to, created by or watched by the person, and the work of their agents
export default function MyIssuesScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={CircleUser} title={t(($) => $.nav.my_issues)} />
}
