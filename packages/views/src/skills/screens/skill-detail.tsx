import { useT } from '@quorvel/core/lib/use-t.ts'
import { BookOpenText } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a skill with its files
export default function SkillDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={BookOpenText} title={t(($) => $.tab.skill)} />
}
