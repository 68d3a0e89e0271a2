import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import type { ReactNode } from 'react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'

/** Mounts the pages of documents only while the server offers them, so that none of their requests is made otherwise. */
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
