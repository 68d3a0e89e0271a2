import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleDot } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'
import { useWindowTitleBar } from '../window-title-bar.tsx'

interface IssueDetailScreenProps {
  /** In place of going back to the list. */
  onDelete?: () => void
}

// placeholder: an issue with its text, activity and properties
export default function IssueDetailScreen(_props: IssueDetailScreenProps) {
  const { t } = useT('layout')
  const titleBar = useWindowTitleBar()
  return (
    <div className="flex h-full flex-col">
      {titleBar && <header className={`h-12 flex-none ${titleBar.className}`} />}
      <PlaceholderScreen icon={CircleDot} title={t(($) => $.tab.issue)} />
    </div>
  )
}
