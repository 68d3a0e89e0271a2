import { docDraftKey, hasUnsavedEdits, useDocDraftStore } from '@quorvel/core/docs/doc-draft-store.ts'
import { unsavedTextsOf, useUnsavedTextStore } from '@quorvel/core/drafts/unsaved-text-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FileQuestionMark } from 'lucide-react'
import { useShallow } from 'zustand/react/shallow'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { KeptText } from '../../editor/unsaved-text/kept-text.tsx'

/** Shown for a missing document, together with unsaved text that can be copied. */
export function DocNotFound({ docId }: { docId: string }) {
  const { t } = useT('docs')
  const paths = useWorkspacePaths()
  const key = docDraftKey(useWorkspaceId(), docId)
  const entry = useDocDraftStore(({ entries }) => entries[key])
  const backup = entry?.backup
  // The document's unsent texts, including those of sessions that haven't ended yet. Duplicates are removed, because two windows can have
  // stored the same text.
  const unsent = useUnsavedTextStore(
    useShallow(() => [...new Set(unsavedTextsOf('document', docId).map(({ text }) => text))]),
  )
  const draft = t(($) => $.editor.draft)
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
        {(entry || unsent.length > 0) && (
          <div className="mt-4 flex w-full max-w-150 flex-col gap-3">
            {entry && hasUnsavedEdits(entry) && (
              <KeptText defaultOpen label={backup ? t(($) => $.editor.unsaved_changes) : draft} text={entry} />
            )}
            {backup && <KeptText defaultOpen label={draft} text={backup} />}
            {unsent.map((content) => (
              <KeptText key={content} defaultOpen label={draft} text={{ title: '', content }} />
            ))}
          </div>
        )}
      </CollectionPageState>
    </div>
  )
}
