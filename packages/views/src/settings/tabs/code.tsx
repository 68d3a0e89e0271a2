import { useT } from '@quorvel/core/lib/use-t.ts'
import { GitPullRequest } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: source control and pull requests
export default function CodeTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={GitPullRequest} title={t(($) => $.page.tabs.code)} />
}
