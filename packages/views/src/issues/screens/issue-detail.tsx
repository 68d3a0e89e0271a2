import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleDot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: an issue with its text, activity and properties
export default function IssueDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={CircleDot} title={t(($) => $.tab.issue)} />
}
