import { useT } from '@quorvel/core/lib/use-t.ts'
import { Tag } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the labels of issues and skills
export default function LabelsTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Tag} title={t(($) => $.page.tabs.labels)} />
}
