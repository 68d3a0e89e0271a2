import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a document that several people write at once
export default function DocScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={FileText} title={t(($) => $.tab.doc)} />
}
