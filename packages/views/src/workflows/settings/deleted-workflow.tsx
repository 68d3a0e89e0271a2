import { useWorkflowDraftStore } from '@quorvel/core/issue-workflows/workflow-draft-store.ts'
import { columnsOf } from '@quorvel/core/issue-workflows/workflow-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TextsOfDeleted } from '../../editor/unsaved-text/kept-text.tsx'
import { useColumnLabel } from '../editor/column-label.tsx'

/** Shown for a missing workflow, together with unsaved text that can be copied. */
export function DeletedWorkflow({ id }: { id: string }) {
  const { t } = useT('issues')
  const labelOf = useColumnLabel()
  const kept = useWorkflowDraftStore(({ drafts }) => drafts[id])
  const fields = (['name', 'description'] as const).map((field) => ({
    label: t(($) => $.workflows.editor[field]),
    text: kept?.draft[field],
    saved: kept?.base?.[field],
  }))
  const instructions = (kept ? columnsOf(kept.draft) : []).map(({ column }) => ({
    label: labelOf(column),
    text: kept?.draft.handoffs[column.id]?.instructions,
    saved: kept?.base?.handoffs[column.id]?.instructions,
  }))
  return (
    <>
      <p role="alert">{t(($) => $.workflows.editor.not_found)}</p>
      <TextsOfDeleted
        texts={[...fields, ...instructions].flatMap(({ label, text, saved }) =>
          text && text !== saved ? { label, text } : [],
        )}
        discardLabel={t(($) => $.workflows.editor.discard)}
        onDiscard={() => useWorkflowDraftStore.getState().dropDraft(id)}
      />
    </>
  )
}
