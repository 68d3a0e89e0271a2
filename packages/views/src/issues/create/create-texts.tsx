import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { TitleEditor } from '../../editor/title-editor.tsx'
import type { ManualCreate } from './use-manual-create.ts'

/** The title of a new issue. Each keystroke is saved in the draft, and only re-renders this component. */
export function CreateTitle({ form: { draft: own, titleRef, editorRef, sent, submit } }: { form: ManualCreate }) {
  const { t } = useT('modals')
  const title = useIssueDraftStore(({ draft }) => (sent ?? draft).manual.title)
  return (
    <div
      role="presentation"
      onKeyDown={(event) => {
        if (event.key !== 'Tab' || event.shiftKey || event.ctrlKey) return
        // The browser would put the caret before a description that was written earlier.
        event.preventDefault()
        editorRef.current?.focus()
      }}
    >
      <TitleEditor
        ref={titleRef}
        defaultValue={title}
        placeholder={t(($) => $.create_issue.title_placeholder)}
        className="text-title wrap-anywhere"
        onChange={(text) => own.setManual({ title: text })}
        onSubmit={submit}
        onSubmitShortcut={submit}
      />
    </div>
  )
}

export function CreateDescription({ form }: { form: ManualCreate }) {
  const { t } = useT('issues')
  const { draft: own, editorRef, sent, uploads } = form
  const description = useIssueDraftStore(({ draft }) => (sent ?? draft).manual.description)
  return (
    <ContentEditor
      ref={editorRef}
      value={description}
      placeholder={t(($) => $.detail.description_placeholder)}
      ariaLabel={t(($) => $.detail.description_label)}
      className="min-h-24"
      debounceMs={100}
      flushPendingOnUnmount
      onUpdate={(markdown) => own.setManual({ description: markdown })}
      onReady={form.onEditorReady}
      onSubmit={form.submit}
      onUploadFile={uploads.handleUpload}
      onUploadingChange={uploads.gate.onUploadingChange}
      attachments={uploads.attachments}
    />
  )
}
