import { useT } from '@quorvel/core/lib/use-t.ts'
import { KeyRound } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: keys for programs
export default function AccessTokensTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={KeyRound} title={t(($) => $.page.tabs.tokens)} />
}
