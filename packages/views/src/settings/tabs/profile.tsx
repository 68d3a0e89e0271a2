import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleUser } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: the name, picture and sign-in of the person
export default function AccountTab() {
  const { t } = useT('settings')
  return <PlaceholderScreen icon={CircleUser} title={t(($) => $.page.tabs.profile)} />
}
