import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import type { ReactNode } from 'react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'

/** Doesn't mount its content on a server without documents, because every request of it would fail. */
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
