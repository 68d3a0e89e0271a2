import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the documents of the workspace
export default function DocsHomeScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={FileText} title={t(($) => $.nav.docs)} />
}
