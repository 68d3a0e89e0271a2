import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import type { ReactNode } from 'react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'

/** Renders its children only if the server supports documents. Otherwise all their requests would fail. */
export function DocsGate({ children }: { children: ReactNode }) {
  const { t } = useT('docs')
  if (useFeatureEnabled(DOCS_V1_FLAG, false)) return children
  return (
    <div className="grid h-full place-items-center p-6">
      <CollectionPageState
        icon={FileText}
        title={t(($) => $.unavailable.title)}
        description={t(($) => $.unavailable.description)}
      />
    </div>
  )
}
