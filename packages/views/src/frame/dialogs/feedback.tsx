/*
 * Renders the dialog for writing feedback with attached files, and sends it. The form hook seeds
 * the editor from the stored draft and the opening data; after that, editor updates go to both
 * local state and the draft store, so the text outlives a closed dialog. Sending first flushes the
 * editor, and it clears the draft and closes the dialog only if the draft did not change during
 * the request. An upload that outlives its dialog adds its link through the shared editor ref or
 * the store.
 */
import { useFeedbackDraftStore } from '@quorvel/core/drafts/feedback-draft-store.ts'
import { useCreateFeedback } from '@quorvel/core/feedback/create-feedback.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { fieldFocusWithin } from '@quorvel/ui/lib/field-styles.ts'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { createRef, useState } from 'react'
import { toast } from 'sonner'
import { TextFrame } from '../../editor/composer/text-frame.tsx'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { markdownOfUpload } from '../../editor/extensions/upload/upload-result.ts'
import { FileDropOverlay } from '../../editor/composer/file-drop-overlay.tsx'
import { useEditorUpload } from '../../editor/composer/use-editor-upload.ts'
import { useFileDropZone } from '../../editor/composer/use-file-drop-zone.ts'
import { useUploadGate } from '../../editor/composer/use-upload-gate.ts'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import { useOptionalNavigation } from '../../navigation/navigation-context.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { composeFeedbackInitialMessage, readFeedbackData } from './feedback-data.ts'

/**
 * Counted in UTF-16 units as string length does, and inclusive: 10,000 can be sent, 10,001 cannot.
 */
const MAX_MESSAGE_LEN = 10_000
const draftStore = () => useFeedbackDraftStore.getState()
/** The editor of the open dialog. Shared, because the dialog can be closed and opened again during an upload. */
const editorRef = createRef<ContentEditorHandle>()

/** Adds a file whose upload ended after its dialog was closed: to the dialog that is open now, or else to the stored draft. */
function addToText(markdown: string) {
  // A truthy result means that the editor took the text. With no editor mounted, or when it
  // declines, the text goes to the store below.
  if (editorRef.current?.insertMarkdownAtEnd(markdown)) return
  // Empty parts are dropped, so an empty draft becomes just the link, without leading blank lines.
  // A draft of 'See this' is followed by a blank line and the link.
  const parts = [draftStore().draft.message.trimEnd(), markdown]
  draftStore().setDraft({ message: parts.filter(Boolean).join('\n\n') })
}

interface FeedbackModalProps extends ModalProps {
  /**
   * Takes precedence over an initialMessage inside data.
   */
  initialMessage?: string
}

export default function FeedbackModal(props: FeedbackModalProps) {
  const { open, onClose, onOpenChangeComplete } = props
  const { t } = useT('modals')
  const { t: ofEditor } = useT('editor')
  const trackerUrl = useOptionalNavigation()?.getShareableUrl('/issue-tracker')
  const { seed, message, setMessage, gate, isSending, send } = useFeedbackForm(props)
  const { uploadWithToast } = useEditorUpload()
  const upload = async (file: File) => {
    // Remembered to tell afterwards whether the dialog was closed or reopened during the upload.
    // If the editor is still the same, the returned result is left to it; adding the link here as
    // well would insert it twice.
    const editor = editorRef.current
    const uploaded = await uploadWithToast(file)
    if (uploaded && editorRef.current !== editor) addToText(markdownOfUpload(uploaded))
    return uploaded
  }
  const attach = (files: readonly File[]) => {
    for (const file of files) editorRef.current?.uploadFile(file)
  }
  const { isDragOver, dropZoneProps } = useFileDropZone({ onDrop: attach })
  // Based on the message state, which trails the editor by the debounce of 150 ms. It only
  // controls the button, so send checks the text again.
  const canSend = message.trim() !== '' && message.length <= MAX_MESSAGE_LEN && !isSending && !gate.uploading
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent
        {...KEEPS_TEXT}
        className="flex h-112 max-h-[calc(100%-2rem)] flex-col sm:max-w-xl"
        initialFocus={() => {
          // The editor is focused by hand, and returning false keeps the dialog from moving the
          // focus itself.
          editorRef.current?.focus()
          return false
        }}
      >
        <DialogHeader>
          <DialogTitle>{t(($) => $.feedback.title)}</DialogTitle>
          {trackerUrl && (
            <DialogDescription>
              {t(($) => $.feedback.github_hint_prefix)}{' '}
              <a href={trackerUrl} target="_blank" rel="noopener noreferrer" className="underline underline-offset-3">
                {t(($) => $.feedback.github_hint_link)}
              </a>
            </DialogDescription>
          )}
        </DialogHeader>
        <TextFrame
          focusText={() => editorRef.current?.focus()}
          {...dropZoneProps}
          className={`min-h-0 flex-1 overflow-y-auto rounded-md border border-input px-3 py-2 ${fieldFocusWithin}`}
        >
          <ContentEditor
            ref={editorRef}
            value={seed}
            placeholder={t(($) => $.feedback.placeholder)}
            ariaLabel={t(($) => $.feedback.title)}
            className="min-h-full"
            debounceMs={150}
            flushPendingOnUnmount
            showBubbleMenu={false}
            onUpdate={setMessage}
            onSubmit={send}
            onUploadFile={upload}
            onUploadingChange={gate.onUploadingChange}
          />
          {isDragOver && <FileDropOverlay />}
        </TextFrame>
        <DialogFooter className="flex-row items-center justify-between sm:justify-between">
          <FileUploadButton multiple onSelect={(file) => attach([file])} className="-ml-1.5" />
          <Button loading={isSending || gate.uploading} disabled={!canSend} onClick={send}>
            {isSending
              ? t(($) => $.feedback.sending)
              : gate.uploading
                ? ofEditor(($) => $.upload.in_progress)
                : t(($) => $.feedback.send)}
            <ActionShortcutKeycaps action="send" />
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function useFeedbackForm({ onClose, data, initialMessage }: FeedbackModalProps) {
  const { t } = useT('modals')
  const report = useReportedChange()
  const workspace = useCurrentWorkspace()
  const url = useCurrentUrl()
  const { mutateAsync: createFeedback, isPending: isSending } = useCreateFeedback()
  const gate = useUploadGate(editorRef)
  // Computed once per mount. The draft changes with the typing, so a seed computed on each render
  // would feed the user's own text back into the editor.
  const [{ seed, about }] = useState(() => {
    const given = readFeedbackData(data)
    const incoming = initialMessage ?? given.initialMessage
    return { seed: composeFeedbackInitialMessage(draftStore().draft.message, incoming), about: given.about }
  })
  const [message, setOwnMessage] = useState(seed)
  const setMessage = (text: string) => {
    setOwnMessage(text)
    draftStore().setDraft({ message: text })
  }

  const send = async () => {
    // Held in a variable because the shared ref may be empty or point to another editor by the
    // time the request ends.
    const editor = editorRef.current
    // The editor's own submit does not pass through the disabled button, so a second send during a
    // request is stopped here.
    if (isSending || !editor) return
    if (gate.isBlocked()) {
      toast.info(t(($) => $.feedback.toast_uploading))
      return
    }
    // Text typed within the debounce has not been reported yet. It is stored now, so that the
    // draft taken below matches what is sent.
    const pending = editor.flushPendingUpdate()
    if (pending !== null) setMessage(pending)
    const text = editor.getMarkdown().trim()
    if (text === '') return
    if (text.length > MAX_MESSAGE_LEN) {
      toast.error(t(($) => $.feedback.toast_too_long))
      return
    }
    // Kept for a comparison by identity after the request. Taken before the flush, it would make
    // the text being sent look like a later edit.
    const { draft: submitted } = draftStore()
    const isDone = await report(
      () =>
        createFeedback({
          message: text,
          ...(url && { url }),
          ...(workspace && { workspace_id: workspace.id }),
          ...about,
        }),
      t(($) => $.feedback.toast_failed),
    )
    // After a failure both the dialog and the draft stay, so the user can try again.
    if (!isDone) return
    toast.success(t(($) => $.feedback.toast_sent))
    // Words typed just before the reply may still wait in the debounce. Without this flush the
    // comparison below would miss them, and they would be cleared with the draft.
    const late = editor.flushPendingUpdate()
    if (late !== null) setMessage(late)
    // If the user has changed the text during the request, the new draft is kept.
    if (draftStore().draft !== submitted) return
    draftStore().clearDraft()
    onClose()
  }
  return { seed, message, setMessage, gate, isSending, send: () => void send() }
}

/** Returns the web address of the page that the user is viewing. */
function useCurrentUrl(): string | undefined {
  const navigation = useOptionalNavigation()
  // Without a navigation context only a web address is used. Under another protocol, such as
  // file:, the result is undefined and the feedback is sent without a url.
  if (!navigation) return /^https?:$/.test(location.protocol) ? location.href : undefined
  const { pathname, searchParams, hash, getShareableUrl } = navigation
  const query = searchParams.toString()
  // The question mark is added only for a query that is not empty: '/a', 'x=1' and '#b' give
  // '/a?x=1#b', and without the query '/a#b'.
  return getShareableUrl(`${pathname}${query && `?${query}`}${hash}`)
}
