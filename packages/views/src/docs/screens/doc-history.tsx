import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the earlier versions of a document
export default function DocHistoryScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={FileText} title={t(($) => $.tab.doc)} />
}
