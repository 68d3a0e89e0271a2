import { useT } from '@quorvel/core/lib/use-t.ts'
import { BookOpenText } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the know-how that agents can be given
export default function SkillsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={BookOpenText} title={t(($) => $.nav.skills)} />
}
