import { useT } from '@quorvel/core/lib/use-t.ts'
import { FolderKanban } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the projects with their progress
export default function ProjectsScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={FolderKanban} title={t(($) => $.nav.projects)} />
}
