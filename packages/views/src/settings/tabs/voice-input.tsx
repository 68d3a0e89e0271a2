import { useT } from '@quorvel/core/lib/use-t.ts'
import { Mic } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: dictation, its models and its words
export default function VoiceInputTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={Mic} title={t(($) => $.page.tabs.voice_input)} />
}
