import { useT } from '@quorvel/core/lib/use-t.ts'
import { Paperclip } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: a file, shown whole
export default function AttachmentPreviewScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={Paperclip} title={t(($) => $.tab.attachment)} />
}
