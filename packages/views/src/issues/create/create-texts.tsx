import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { pasteAsOneLine, toOneLine } from '@quorvel/ui/lib/one-line-text.ts'
import { InstantEditor } from '../../editor/composer/instant-editor.tsx'
import type { ManualCreate } from './use-manual-create.ts'

/**
 * The title of a new issue: one line of text, which wraps. It is a plain field, so that people can type as soon as they have
 * opened the dialog.
 */
export function CreateTitle({ form: { draft: own, titleRef, lazy, sent, submit } }: { form: ManualCreate }) {
  const { t } = useT('modals')
  const title = useIssueDraftStore(({ draft }) => (sent ?? draft).manual.title)
  return (
    <textarea
      ref={titleRef}
      rows={1}
      value={title}
      placeholder={t(($) => $.create_issue.title_placeholder)}
      aria-label={t(($) => $.create_issue.title_placeholder)}
      className="block field-sizing-content w-full flex-none resize-none bg-transparent text-title wrap-anywhere outline-none placeholder:text-faint-foreground"
      onChange={({ currentTarget }) => own.setManual({ title: toOneLine(currentTarget.value) })}
      onPaste={pasteAsOneLine}
      onKeyDown={(event) => {
        const { key, shiftKey, ctrlKey, metaKey, altKey, nativeEvent } = event
        if (isImeComposing(nativeEvent) || ctrlKey || metaKey || altKey) return
        if (key === 'Enter') {
          event.preventDefault()
          if (!shiftKey && !event.repeat) submit()
        } else if (key === 'Tab' && !shiftKey) {
          // The browser would put the caret before a description that was written earlier.
          event.preventDefault()
          lazy.activate()
        }
      }}
    />
  )
}

export function CreateDescription({ form }: { form: ManualCreate }) {
  const { t } = useT('issues')
  const { draft: own, editorRef, lazy, sent, submit, uploads } = form
  const description = useIssueDraftStore(({ draft }) => (sent ?? draft).manual.description)
  return (
    <div className="relative">
      <InstantEditor
        ref={editorRef}
        lazy={lazy}
        value={description}
        placeholder={t(($) => $.detail.description_placeholder)}
        ariaLabel={t(($) => $.detail.description_label)}
        className="min-h-24"
        onUpdate={(markdown) => own.setManual({ description: markdown })}
        onSubmit={submit}
        onUploadFile={uploads.handleUpload}
        onUploadingChange={uploads.gate.onUploadingChange}
        attachments={uploads.attachments}
      />
    </div>
  )
}
