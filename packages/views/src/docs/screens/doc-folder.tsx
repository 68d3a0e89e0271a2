import { useT } from '@quorvel/core/lib/use-t.ts'
import { FolderKanban } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a folder of documents
export default function DocFolderScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={FolderKanban} title={t(($) => $.tab.docFolder)} />
}
