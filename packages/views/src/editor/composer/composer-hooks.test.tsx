/*
 * Tests the composer hooks together in a real browser, because focus, drag events and the caret
 * are what they deal with. `mount` renders a small composer and returns locators and helpers.
 * Uploads go to a fake API client whose promises stay open until a test settles them, so each test
 * decides when the server answers. The composer prints its state as words in an `output` element,
 * which the tests read by its `status` role.
 */
import { setApiInstance, type ApiClient } from '@quorvel/core/api/client.ts'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { useRef, type ReactNode } from 'react'
import { toast } from 'sonner'
import { describe, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { userEvent } from 'vitest/browser'
import { frame } from '../../testing/frames.ts'
import type { ContentEditorHandle } from '../content-editor-handle.ts'
import { ContentEditor } from '../content-editor.tsx'
import { FileDropOverlay } from './file-drop-overlay.tsx'
import { InstantEditor } from './instant-editor.tsx'
import { useComposerSubmit, type AfterAccepted } from './use-composer-submit.ts'
import { useEditorUpload } from './use-editor-upload.ts'
import { useFileDropZone } from './use-file-drop-zone.ts'
import { useLazyEditor } from './use-lazy-editor.ts'
import { useUploadGate } from './use-upload-gate.ts'

interface ComposerProps {
  subject?: string
  onSubmit?: (content: string) => Promise<boolean>
  afterAccepted?: AfterAccepted
}

/** A message composer that uses all of the hooks. */
function Composer({ subject = 'one', onSubmit = async () => true, afterAccepted = 'focus' }: ComposerProps) {
  // Shared by the upload gate, the lazy editor and the submit hook, which all reach the same
  // editor through it. It is null while the composer is asleep.
  const editorRef = useRef<ContentEditorHandle>(null)
  const containerRef = useRef<HTMLDivElement>(null)
  const gate = useUploadGate(editorRef)
  const { uploadWithToast } = useEditorUpload()
  // A new subject resets the lazy editor. The same value is the editor's `key`, so a text is never
  // carried over to another subject.
  const { active, ready, activate, onReady, uploadOrQueue } = useLazyEditor({ editorRef, resetKey: subject })
  const { isDragOver, dropZoneProps } = useFileDropZone({ onDrop: uploadOrQueue })
  const { submitting, submit } = useComposerSubmit({
    editorRef,
    containerRef,
    uploadGate: gate,
    onSubmit,
    afterAccepted,
    // The text is only cleared here, after `onSubmit` has resolved to true, so a rejected message
    // stays in the editor.
    onAccepted: () => editorRef.current?.clearContent(),
  })
  return (
    <div ref={containerRef} data-testid="composer" className="relative" {...dropZoneProps}>
      {!ready && (
        <button type="button" onClick={({ clientX, clientY }) => activate({ x: clientX, y: clientY })}>
          Write
        </button>
      )}
      {active && (
        <div hidden={!ready}>
          <ContentEditor
            key={subject}
            ref={editorRef}
            ariaLabel="Text"
            pasteAsFileThreshold={20}
            onUploadFile={(file) => uploadWithToast(file)}
            onUploadingChange={gate.onUploadingChange}
            onReady={onReady}
            onSubmit={() => void submit()}
          />
        </div>
      )}
      <output>
        {[gate.uploading && 'uploading', submitting && 'sending', isDragOver && 'over'].filter(Boolean).join()}
      </output>
      {isDragOver && <FileDropOverlay />}
    </div>
  )
}

async function mount(props: ComposerProps = {}) {
  const answers: { resolve: (file: object) => void; reject: (error: Error) => void }[] = []
  // Each call adds one entry to `answers`, in the order of the uploads. Its length therefore also
  // tells how many uploads have started.
  const uploadFile = vi.fn(() => new Promise<object>((resolve, reject) => answers.push({ resolve, reject })))
  setApiInstance({ uploadFile, getBaseUrl: () => '' } as unknown as ApiClient)
  const queryClient = new QueryClient()
  // `rerender` uses the same wrapper and client, so React updates the mounted composer instead of
  // creating a new one. The extra input gives the focus another place to go.
  const inPage = (children: ReactNode) => (
    <QueryClientProvider client={queryClient}>
      {children}
      <input aria-label="Elsewhere" />
    </QueryClientProvider>
  )
  const page = await render(inPage(<Composer {...props} />))
  const composer = page.getByTestId('composer')
  return {
    page,
    answers,
    state: page.getByRole('status'),
    text: page.getByRole('textbox', { name: 'Text' }),
    rerender: (next: ComposerProps) => page.rerender(inPage(<Composer {...next} />)),
    open: () => userEvent.click(page.getByRole('button', { name: 'Write' })),
    drag: (type: string, files: string[], target: Element = composer.element()) => {
      const dataTransfer = new DataTransfer()
      for (const name of files) dataTransfer.items.add(new File([name], name))
      // A drag without files carries plain text, like a dragged selection.
      if (files.length === 0) dataTransfer.setData('text/plain', 'words')
      // The event must bubble, because React listens at the root and not on the element itself.
      target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }))
    },
  }
}

const send = '{Control>}{Enter}{/Control}'

describe('sending', () => {
  it('sends once, keeps what is written until the server has it, and leaves the caret in the text', async () => {
    let accept = (_isAccepted: boolean) => {}
    // Each submission replaces `accept` with its own resolver, so a call to it answers the latest
    // one.
    const onSubmit = vi.fn((_content: string) => new Promise<boolean>((resolve) => void (accept = resolve)))
    const { open, text, state } = await mount({ onSubmit })
    await open()
    await expect.element(text).toHaveFocus()
    // Sends five times in all: with no text, with two spaces, and twice more after "Hello", where
    // the last one comes while the first is still pending. Only one may arrive, without the space
    // and the empty line at the end.
    await userEvent.keyboard(`${send}  ${send}Hello {Enter}${send}${send}`)
    expect(onSubmit.mock.calls).toEqual([['Hello']])
    await expect.element(state).toHaveTextContent('sending')
    accept(false)
    await expect.element(state).toHaveTextContent('')
    await expect.element(text).toHaveTextContent('Hello')
    await userEvent.keyboard(send)
    accept(true)
    await expect.element(text).toHaveTextContent('')
    await expect.element(text).toHaveFocus()
  })

  it.each([
    { afterAccepted: 'blur' as const, moves: false, focused: 'BODY' },
    { afterAccepted: 'focus' as const, moves: true, focused: 'INPUT' },
  ])('ends with the focus on $focused for "$afterAccepted"', async ({ afterAccepted, moves, focused }) => {
    let accept = () => {}
    const onSubmit = () => new Promise<boolean>((resolve) => void (accept = () => resolve(true)))
    const { open, text, page } = await mount({ onSubmit, afterAccepted })
    await open()
    await expect.element(text).toHaveFocus()
    await userEvent.keyboard(`Hello${send}`)
    // Moves the focus away while the message is still being sent. The composer must not pull it
    // back afterwards, even with "focus".
    if (moves) await userEvent.click(page.getByRole('textbox', { name: 'Elsewhere' }))
    accept()
    await expect.element(text).toHaveTextContent('')
    await vi.waitFor(() => expect(document.activeElement?.tagName).toBe(focused))
  })

  it('leaves the focus in a text that was started as soon as the last one was accepted', async () => {
    const { open, text } = await mount({ afterAccepted: 'blur' })
    await open()
    await expect.element(text).toHaveFocus()
    await userEvent.keyboard('Hello')
    const field = text.element()
    // Dispatched directly, because awaiting `userEvent` would let timers and frames run before the
    // next letter.
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true, bubbles: true }))
    // Types the next letter right after the field was cleared, before any timer or frame.
    for (let turn = 0; field.textContent !== '' && turn < 1000; turn += 1) await Promise.resolve()
    document.execCommand('insertText', false, 'Next')
    // Gives a delayed blur the time to happen, which would take the focus from the new text.
    await frame()
    await frame()
    expect([field.textContent, document.activeElement]).toEqual(['Next', field])
  })
})

describe('files', () => {
  it('dropped on a composer that is still asleep wake it, and hold back the sending until they are uploaded', async () => {
    const onSubmit = vi.fn(async () => true)
    const { drag, state, answers, text } = await mount({ onSubmit })
    // Dragged text must not show the overlay. Only the files in the next drag do.
    drag('dragenter', [])
    await expect.element(state).toHaveTextContent('')
    drag('dragenter', ['a.txt'])
    await expect.element(state).toHaveTextContent('over')
    // No editor is mounted yet, so the files wait in the queue until it is ready.
    drag('drop', ['a.txt', 'b.txt'])
    await vi.waitFor(() => expect(answers).toHaveLength(2))
    await expect.element(state).toHaveTextContent('uploading')
    text.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true, bubbles: true }))
    expect(onSubmit).not.toHaveBeenCalled()
    // The index becomes the attachment's id, hence 0 for a.txt and 1 for b.txt in the links below.
    // The names there are those of the dropped files, not the "x" from the server.
    answers.forEach(({ resolve }, index) => resolve({ id: `${index}`, url: '/u', filename: 'x' }))
    await expect.element(state).toHaveTextContent('')
    text.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true, bubbles: true }))
    expect(onSubmit).toHaveBeenCalledWith(
      '!file[a.txt](/api/attachments/0/download)\n\n!file[b.txt](/api/attachments/1/download)',
    )
  })

  it('dropped on the text are uploaded by the editor alone', async () => {
    const { drag, open, text, answers } = await mount()
    await open()
    await expect.element(text).toBeVisible()
    // The event also bubbles to the composer's own drop zone. A second upload would mean that both
    // had handled it.
    drag('drop', ['a.txt'], text.element())
    expect(answers).toHaveLength(1)
  })

  it('that were long pasted texts become text again when the upload fails', async () => {
    const told = vi.spyOn(toast, 'error').mockReturnValue('')
    const { open, text, answers } = await mount()
    await open()
    await expect.element(text).toHaveFocus()
    const clipboardData = new DataTransfer()
    // These 34 characters exceed the composer's threshold of 20, so the paste starts an upload
    // instead of inserting text.
    clipboardData.setData('text/plain', 'A long text that must not get lost')
    text.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    await vi.waitFor(() => expect(answers).toHaveLength(1))
    answers[0]!.reject(new Error('No connection'))
    await expect.element(text).toHaveTextContent('A long text that must not get lost')
    expect(told).toHaveBeenCalledOnce()
    told.mockRestore()
  })
})

it('goes to sleep again for another subject', async () => {
  const { open, text, rerender, page } = await mount()
  await open()
  await expect.element(text).toBeVisible()
  await rerender({ subject: 'two' })
  await expect.element(page.getByRole('button', { name: 'Write' })).toBeVisible()
  // The old text field must be gone too, not just joined by the button.
  expect(text.elements()).toEqual([])
})

it('leaves the focus where it went while the editor was loading', async () => {
  function Comment() {
    const editorRef = useRef<ContentEditorHandle>(null)
    const lazy = useLazyEditor({ editorRef })
    return <InstantEditor ref={editorRef} lazy={lazy} value="" ariaLabel="Text" onUpdate={vi.fn()} onSubmit={vi.fn()} />
  }
  const page = await render(
    <QueryClientProvider client={new QueryClient()}>
      <Comment />
      <input aria-label="Elsewhere" />
    </QueryClientProvider>,
  )
  const elsewhere = page.getByRole('textbox', { name: 'Elsewhere' })
  // Resolves the elements now, because the name "Text" later also matches the real editor.
  const fields = [page.getByRole('textbox', { name: 'Text' }), elsewhere].map((field) => field.element() as HTMLElement)
  // Focusing the text field starts loading the editor, and the focus then moves on before that is
  // done.
  for (const field of fields) field.focus()
  // The plain field is removed once the editor is ready, so this waits for the moment in which the
  // editor could take the focus.
  await expect.poll(() => fields[0]?.isConnected).toBe(false)
  await frame()
  await expect.element(elsewhere).toHaveFocus()
})
