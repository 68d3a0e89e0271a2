import { useUnsentDocTexts } from '@quorvel/core/docs/unsent-doc-texts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FileQuestionMark } from 'lucide-react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { KeptText } from '../../editor/unsaved-text/kept-text.tsx'

/** Shown for a missing document, together with unsaved text that can be copied. */
export function DocNotFound({ docId }: { docId: string }) {
  const { t } = useT('docs')
  const paths = useWorkspacePaths()
  const { draft, others } = useUnsentDocTexts(useWorkspaceId(), docId)
  const label = t(($) => $.editor.draft)
  return (
    <div className="grid h-full min-h-0 place-items-center overflow-y-auto p-6">
      <CollectionPageState
        icon={FileQuestionMark}
        title={t(($) => $.not_found.title)}
        description={t(($) => $.not_found.description)}
        actions={
          <Button variant="outline" size="sm" render={<AppLink href={paths.docs()} />}>
            {t(($) => $.kb)}
          </Button>
        }
      >
        {(draft || others.length > 0) && (
          <div className="mt-4 flex w-full max-w-150 flex-col gap-3">
            {draft && (
              <KeptText
                defaultOpen
                label={others.length > 0 ? t(($) => $.editor.unsaved_changes) : label}
                text={draft}
              />
            )}
            {others.map((text, index) => (
              <KeptText key={index} defaultOpen label={label} text={text} />
            ))}
          </div>
        )}
      </CollectionPageState>
    </div>
  )
}
