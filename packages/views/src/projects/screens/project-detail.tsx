import { useT } from '@quorvel/core/lib/use-t.ts'
import { FolderKanban } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a project with its issues, resources and updates
export default function ProjectDetailScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={FolderKanban} title={t(($) => $.tab.project)} />
}
