import { api, ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import { toUploadResult, type UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { Awareness } from 'y-protocols/awareness'
import { createDocumentCodec } from '../../schema/create-document-codec.ts'
import type { EditorExtensionOptions } from '../options.ts'
import { hasUploadingNode } from './has-uploading-node.ts'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText, typeText } from '../../testing/type-into.ts'
import { pastedTextSource, restorePastedText } from './pasted-text.ts'
import { insertUploadPlaceholder, settleUploadNode, uploadAndInsertFile } from './upload-nodes.ts'

const stored = (file: Pick<File, 'name' | 'type'>): UploadResult =>
  toUploadResult({ id: file.name, filename: file.name, url: `/uploads/${file.name}`, content_type: file.type })

const note = new File(['note'], 'note.txt', { type: 'text/plain' })
const log = new File(['log'], 'log.txt', { type: 'text/plain' })

async function picture(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')
  const blob = await canvas.convertToBlob()
  return new File([blob], 'map.png', { type: 'image/png' })
}

/** Creates an editor with uploads that the test completes itself. */
function mount(text: string, threshold?: number, options: EditorExtensionOptions = {}) {
  const uploads: {
    file: File
    workspace: string | null
    answer: (result: UploadResult | null) => void
    fail: () => void
  }[] = []
  const upload = vi.fn(
    (file: File) =>
      new Promise<UploadResult | null>((answer, reject) => {
        uploads.push({
          file,
          workspace: getRequestWorkspace().slug,
          answer,
          fail: () => reject(new Error('No connection')),
        })
      }),
  )
  const mounted = mountEditor(text, {
    onUploadFileRef: { current: upload },
    pasteAsFileThresholdRef: { current: threshold },
    ...options,
  })
  const { editor, markdown } = mounted
  interface Content {
    text?: string
    html?: string
    files?: File[]
  }
  const transfer = (content: Content) => {
    const data = new DataTransfer()
    if (content.text) data.setData('text/plain', content.text)
    if (content.html) data.setData('text/html', content.html)
    for (const file of content.files ?? []) data.items.add(file)
    return data
  }
  return {
    ...mounted,
    uploads,
    paste: (content: Content) =>
      editor.view.dom.dispatchEvent(
        new ClipboardEvent('paste', { clipboardData: transfer(content), bubbles: true, cancelable: true }),
      ),
    drop: (files: File[], { left, top }: { left: number; top: number }) =>
      editor.view.dom.dispatchEvent(
        new DragEvent('drop', {
          dataTransfer: transfer({ files }),
          clientX: left,
          clientY: top,
          bubbles: true,
          cancelable: true,
        }),
      ),
    isUploading: () => hasUploadingNode(editor.state.doc),
    becomes: (expected: string) => vi.waitFor(() => expect(markdown()).toBe(expected)),
  }
}

it('uploads pasted files in order, each once, and never what stands beside them as text', async () => {
  const { editor, paste, uploads, becomes, isUploading } = mount('ab')
  selectText(editor, 'a')
  paste({ files: [note, log, new File([note], note.name, note)], text: 'note.txt' })
  expect([uploads.length, isUploading()]).toEqual([1, true])
  editor.commands.insertContent('c')
  await becomes('a\n\ncb')
  uploads[0]!.answer(stored(note))
  await vi.waitFor(() => expect(uploads).toHaveLength(2))
  uploads[1]!.answer(stored(log))
  await becomes(
    'a\n\n!file[note.txt](/api/attachments/note.txt/download)\n\n!file[log.txt](/api/attachments/log.txt/download)\n\ncb',
  )
  expect(isUploading()).toBe(false)
})

it.each([
  ['cells as a table', 'a\tb', '<table><tr><td>a</td><td>b</td></tr></table>', 0, '| a | b |\n| --- | --- |'],
  ['a picture from a web page as a file', '', '<img src="https://example.com/map.png">', 1, ''],
])('pastes %s, if the clipboard also has a picture', async (_, text, html, uploaded, after) => {
  const { paste, uploads, markdown } = mount('')
  paste({ text, html, files: [await picture(4, 2)] })
  expect([uploads.length, markdown()]).toEqual([uploaded, after])
})

it('uploads images of pasted text again, and reports those that it cannot load', async () => {
  const onFilesLeftBehind = vi.fn<(names: string[]) => void>()
  const { paste, uploads, becomes } = mount('', undefined, { onFilesLeftBehind })
  const images = ['data:image/png;base64,AAAA', 'cid:logo.png@01DA', 'file:///C:/Users/ada/plan.png', 'blob:x']
  paste({ text: 'a b', html: `<p>a</p>${images.map((src) => `<p>b <img src="${src}"></p>`).join('')}` })
  await vi.waitFor(() => expect(uploads.map(({ file }) => file.name)).toEqual(['image.png']))
  uploads[0]!.answer(stored(uploads[0]!.file))
  await becomes('a\n\nb\n\n![image.png](/api/attachments/image.png/download)\n\nb\n\nb\n\nb')
  expect(onFilesLeftBehind).toHaveBeenCalledExactlyOnceWith(['logo.png', 'plan.png', 'image'])
})

it('loads no documents of other websites, which only this computer may reach', async () => {
  const load = vi.spyOn(window, 'fetch')
  onTestFinished(() => load.mockRestore())
  const { paste, uploads, becomes } = mount('')
  const address = 'http://127.0.0.1:9/plan.pdf'
  paste({
    text: 'a',
    html: `<div data-pm-slice="0 0 []" data-type="fileCard" data-href="${address}" data-filename="plan.pdf"></div>`,
  })
  await becomes(`!file[plan.pdf](${address})`)
  expect([load.mock.calls, uploads]).toEqual([[], []])
})

describe('a file of another text', () => {
  let text: string
  /** The files that the server still has, with their types. */
  let contents: Map<string, string>
  beforeEach(() => {
    const [image, card] = [generateUUID(), generateUUID()]
    text = `![map.png](/api/attachments/${image}/download)\n\n!file[log.txt](/api/attachments/${card}/download)`
    contents = new Map([
      [image, 'image/png'],
      [card, 'text/plain'],
    ])
    const client = new ApiClient('')
    vi.spyOn(client, 'getAttachmentBlob').mockImplementation(async (id) => {
      const type = contents.get(id)
      if (!type) throw new Error('This file does not exist')
      return new Blob([id], { type })
    })
    setApiInstance(client)
  })
  const take = ({ editor }: ReturnType<typeof mount>, event: 'copy' | 'cut') => {
    const clipboardData = new DataTransfer()
    editor.commands.selectAll()
    editor.view.dom.dispatchEvent(new ClipboardEvent(event, { clipboardData, bubbles: true, cancelable: true }))
    return { text: clipboardData.getData('text/plain'), html: clipboardData.getData('text/html') }
  }
  const settle = async ({ uploads, becomes }: ReturnType<typeof mount>) => {
    await vi.waitFor(() => expect(uploads.map(({ file }) => file.name).toSorted()).toEqual(['log.txt', 'map.png']))
    for (const { file, answer } of uploads) answer(stored(file))
    await becomes('![map.png](/api/attachments/map.png/download)\n\n!file[log.txt](/api/attachments/log.txt/download)')
  }

  it.each(['copy', 'cut'] as const)(
    'is uploaded again after a %s, even if the other text was deleted',
    async (event) => {
      const pasted = take(mount(text), event)
      await vi.waitFor(() => expect(api.getAttachmentBlob).toHaveBeenCalledTimes(2))
      contents.clear()
      const other = mount('')
      // Nothing is selected there, so this copies nothing.
      other.editor.view.dom.dispatchEvent(new ClipboardEvent('copy', { bubbles: true }))
      other.paste(pasted)
      await settle(other)
      other.editor.commands.undo()
      expect(other.markdown()).toBe('')
      other.editor.commands.redo()
      await settle(other)
    },
  )

  it('stays the same file if it is only moved within its text', async () => {
    const mounted = mount(text)
    mounted.paste(take(mounted, 'cut'))
    await mounted.becomes(text)
    expect(mounted.uploads).toEqual([])
  })

  it('is left out and named if it could not be loaded', async () => {
    contents.clear()
    const pasted = take(mount(text), 'copy')
    const onFilesLeftBehind = vi.fn<(names: string[]) => void>()
    const other = mount('', undefined, { onFilesLeftBehind })
    other.paste(pasted)
    await vi.waitFor(() => expect(onFilesLeftBehind).toHaveBeenCalledExactlyOnceWith(['map.png', 'log.txt']))
  })
})

it('uploads all pasted files to the same workspace, even if the window switches to another one', async () => {
  onTestFinished(() => setCurrentWorkspace(null, null))
  setCurrentWorkspace('acme', 'w1')
  const { paste, uploads } = mount('')
  paste({ files: [note, log] })
  setCurrentWorkspace('other', 'w2')
  uploads[0]!.answer(stored(note))
  await vi.waitFor(() => expect(uploads).toHaveLength(2))
  expect(uploads.map(({ workspace }) => workspace)).toEqual(['acme', 'acme'])
})

it('puts dropped files together where they were dropped, and uploads them side by side', async () => {
  const { editor, drop, uploads, becomes } = mount('one\n\ntwo')
  selectText(editor, 'two', 'two')
  const otherLog = new File(['LOG'], log.name, { type: log.type, lastModified: 1 })
  drop([note, log, otherLog], editor.view.coordsAtPos(4))
  expect(uploads.map(({ file }) => file)).toEqual([note, log, otherLog])
  for (const { file, answer } of uploads.toReversed()) answer(stored(file))
  const files = ['note.txt', 'log.txt', 'log.txt'].map((name) => `!file[${name}](/api/attachments/${name}/download)`)
  await becomes(['one', ...files, 'two'].join('\n\n'))
})

it.each([
  ['a line', 'one two', 'o', 'FILE\n\none two'],
  ['a line', 'one two', 'tw', 'one two\n\nFILE'],
  ['an item', '- one\n- two', 't', '- one\n- two\n\n   FILE\n\n   \u{A0}'],
  ['code', '```\none\ntwo\n```', 'tw', '```\none\ntwo\n```\n\nFILE'],
])('never splits %s on which a file is dropped, and undoes the drop', async (_, before, word, after) => {
  const { editor, drop, uploads, markdown, becomes } = mount(before)
  selectText(editor, word)
  drop([note], editor.view.coordsAtPos(editor.state.selection.from))
  uploads[0]!.answer(stored(note))
  await becomes(after.replace('FILE', '!file[note.txt](/api/attachments/note.txt/download)'))
  editor.commands.undo()
  expect(markdown()).toBe(before)
})

it('puts a file that is dropped on a formula or a picture beside it', async () => {
  const { editor, drop, uploads, becomes } = mount('$$\na\n$$\n\n$$\nb\n$$')
  const { left, bottom } = editor.view.dom.firstElementChild!.getBoundingClientRect()
  drop([note], { left: left + 2, top: bottom - 2 })
  expect(uploads).toHaveLength(1)
  uploads[0]!.answer(stored(note))
  await becomes('$$\na\n$$\n\n!file[note.txt](/api/attachments/note.txt/download)\n\n\u{A0}\n\n$$\nb\n$$')
})

it('puts a file that no cell can hold behind the table, which stays whole', async () => {
  const table = '| a | b |\n| --- | --- |\n| c | d |'
  const { editor, paste, uploads, markdown, becomes } = mount(table)
  selectText(editor, 'a')
  paste({ files: [note] })
  expect(markdown()).toBe(table)
  uploads[0]!.answer(stored(note))
  await becomes(`${table}\n\n!file[note.txt](/api/attachments/note.txt/download)`)
})

it.each([
  { way: 'pasted', bring: ({ paste }: ReturnType<typeof mount>) => paste({ files: [note] }) },
  { way: 'dropped', bring: ({ drop, editor }: ReturnType<typeof mount>) => drop([note], editor.view.coordsAtPos(1)) },
])('leaves out a file that is $way where the host takes none, and names it', ({ bring }) => {
  const onFilesLeftBehind = vi.fn<(names: string[]) => void>()
  const mounted = mount('a', undefined, { onUploadFileRef: { current: undefined }, onFilesLeftBehind })
  bring(mounted)
  expect(mounted.markdown()).toBe('a')
  expect(onFilesLeftBehind).toHaveBeenCalledExactlyOnceWith(['note.txt'])
})

it.each([
  { when: 'it fails', end: ({ fail }: { fail: () => void }) => fail() },
  { when: 'it is refused', end: ({ answer }: { answer: (result: null) => void }) => answer(null) },
  {
    when: 'the answer names no file',
    end: ({ answer }: { answer: (result: UploadResult) => void }) =>
      answer(toUploadResult({ id: '', filename: '', url: '' })),
  },
])('leaves the text as it was, with the words that the file replaced, when $when', async ({ end }) => {
  const { editor, paste, uploads, becomes, markdown, isUploading } = mount('one two three\n\nfour')
  selectText(editor, 'two', 'two')
  paste({ files: [note] })
  expect(markdown()).toBe('one\n\nthree\n\nfour')
  editor.commands.insertContentAt(1, 'Now ')
  end(uploads[0]!)
  await becomes('Now one two three\n\nfour')
  expect(isUploading()).toBe(false)
})

it.each([
  ['one|\n\n## two', 'one\n\nX\n\n## two'],
  ['o|ne', 'o\n\nXne'],
])('types below a picture that was pasted into %j', async (text, becomes) => {
  const { editor, paste, markdown } = mount(text.replace('|', ''))
  editor.commands.setTextSelection(1 + text.indexOf('|'))
  paste({ files: [await picture(4, 2)] })
  typeText(editor, 'X')
  // A picture is left out until it has been uploaded.
  expect(markdown()).toBe(becomes)
})

it('shows a picture in its size while it uploads, and keeps that size', async () => {
  const { editor, paste, uploads, becomes } = mount('')
  const map = await picture(30, 20)
  paste({ files: [map] })
  const image = () => editor.state.doc.firstChild!.attrs
  await vi.waitFor(() => expect(image()).toMatchObject({ width: 30, height: 20, uploading: true }))
  expect(image()['src']).toMatch(/^blob:/)
  uploads[0]!.answer(stored(map))
  await becomes('![map.png](/api/attachments/map.png/download)')
  expect(image()).toMatchObject({ width: 30, height: 20, uploading: false, uploadId: null })
  expect(editor.state.selection.$from.parent.type.name).toBe('paragraph')
})

it('undoes a file as a whole, and one that comes back by undoing is no endless upload', async () => {
  const { editor, paste, uploads, becomes, isUploading } = mount('a')
  selectText(editor, 'a')
  paste({ files: [note] })
  editor.commands.undo()
  expect(isUploading()).toBe(false)
  uploads[0]!.answer(stored(note))
  await Promise.resolve()
  await becomes('a')
  editor.commands.redo()
  await becomes('a\n\n!file[note.txt](/api/attachments/note.txt/download)')
  editor.commands.undo()
  await becomes('a')
  expect(isUploading()).toBe(false)
})

it.each([
  { length: 10, caret: 'text', isFile: false },
  { length: 11, caret: 'text', isFile: true },
  { length: 11, caret: 'code', isFile: false },
])('makes a file of a pasted text of $length characters in $caret: $isFile', ({ length, caret, isFile }) => {
  const { editor, paste, uploads, markdown } = mount('text\n\n```\ncode\n```', 10)
  selectText(editor, caret)
  const text = 'x'.repeat(length)
  paste({ text })
  expect(uploads.map(({ file }) => [file.name, pastedTextSource(file)])).toEqual(
    isFile ? [['pasted-text.txt', text]] : [],
  )
  expect(markdown().includes(text)).toBe(!isFile)
})

it('puts a pasted text back where it was pasted, line by line, when its upload fails', async () => {
  const { editor, paste, uploads, becomes } = mount('before  after', 10)
  selectText(editor, 'before ')
  paste({ text: '# one\n  two\n\nthree' })
  const { file, answer } = uploads[0]!
  expect(restorePastedText(file)).toBe(true)
  answer(null)
  await becomes('before # one\n&#32; two\n\nthree after')
  expect(restorePastedText(file)).toBe(false)
})

it('shows uploads of an earlier editor at the end, once, and settles them as what the server says they are', () => {
  const { editor, markdown, isUploading } = mount('a')
  for (let time = 0; time < 2; time += 1) insertUploadPlaceholder(editor, { uploadId: 'u', filename: 'map.png' })
  expect(editor.state.doc.children.filter(({ type }) => type.name === 'fileCard')).toHaveLength(1)
  expect(settleUploadNode(editor, 'other', stored(note))).toBe(false)
  expect(settleUploadNode(editor, 'u', stored({ name: 'map.png', type: 'image/png' }))).toBe(true)
  expect([markdown(), isUploading()]).toEqual(['a\n\n![map.png](/api/attachments/map.png/download)', false])
})

it('finishes uploads in a shared text after its editor was closed, and then lets go of it', async () => {
  const codec = createDocumentCodec()
  const document = codec.createYDoc('one\n\ntwo')
  const release = vi.fn()
  const provider = { awareness: new Awareness(document) }
  onTestFinished(() => provider.awareness.destroy())
  const open = () => mountEditor('', { collaboration: { document, provider, user: {}, hold: () => release } })
  const { editor } = open()
  const answers: ((result: UploadResult | null) => void)[] = []
  const upload = () => new Promise<UploadResult | null>((answer) => answers.push(answer))
  const done = [note, log, await picture(4, 2)].map((file) => uploadAndInsertFile(editor, file, upload, 5))
  editor.destroy()
  const again = open()
  again.editor.commands.insertContentAt(1, 'Still ')
  answers[0]!(stored(note))
  answers[1]!(null)
  answers[2]!(stored({ name: 'map.png', type: 'image/png' }))
  await Promise.all(done)
  const expected =
    'Still one\n\n![map.png](/api/attachments/map.png/download)\n\n!file[note.txt](/api/attachments/note.txt/download)\n\ntwo'
  expect([again.markdown(), codec.ydocToMarkdown(document)]).toEqual([expected, expected])
  expect(hasUploadingNode(again.editor.state.doc)).toBe(false)
  expect(release).toHaveBeenCalledTimes(3)
})

it('writes nothing into an editor that is gone', async () => {
  const { editor, uploads } = mount('a')
  const done = uploadAndInsertFile(editor, note, async (file) => {
    editor.destroy()
    return stored(file)
  })
  await expect(done).resolves.toBeUndefined()
  expect(uploads).toEqual([])
})
