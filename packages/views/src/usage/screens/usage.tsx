import { useT } from '@quorvel/core/lib/use-t.ts'
import { ChartColumn } from 'lucide-react'
import { PlaceholderScreen } from '../../placeholders/placeholder-screen.tsx'

// placeholder: tokens, time and cost of the agents
export default function UsageScreen() {
  const { t } = useT('layout')
  return <PlaceholderScreen icon={ChartColumn} title={t(($) => $.nav.usage)} />
}
