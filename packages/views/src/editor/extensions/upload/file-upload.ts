import { Extension, type AnyExtension } from '@tiptap/core'
import { GapCursor } from '@tiptap/pm/gapcursor'
import { Fragment, Slice } from '@tiptap/pm/model'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { dropPoint } from '@tiptap/pm/transform'
import { hasUploadingNode } from './has-uploading-node.ts'
import type { EditorExtensionOptions } from '../options.ts'
import { keepCopiedFiles } from './copied-files.ts'
import { endedUploadsOf, settleEndedUploads } from './ended-uploads.ts'
import { markPastedTextFile, PASTED_TEXT_FILENAME } from './pasted-text.ts'
import { shareUploads } from './shared-uploads.ts'
import { takeOverFiles } from './pasted-files.ts'
import { uploadAndInsertFile, uploadInOrder } from './upload-nodes.ts'

/** A paste or drop can contain the same file twice. */
export function dedupFiles(files: Iterable<File>): File[] {
  const known = new Map<string, File>()
  for (const file of files) {
    const key = JSON.stringify([file.name, file.size, file.type, file.lastModified])
    if (!known.has(key)) known.set(key, file)
  }
  return [...known.values()]
}

/** Handles pasted and dropped files, and converts long pasted texts to files. */
export function createFileUploadExtension({
  onUploadFileRef,
  pasteAsFileThresholdRef,
  onFilesLeftBehind,
  collaboration,
}: Pick<
  EditorExtensionOptions,
  'onUploadFileRef' | 'pasteAsFileThresholdRef' | 'onFilesLeftBehind' | 'collaboration'
>): AnyExtension {
  function filesOf(clipboard: DataTransfer | null, isInCode: boolean): File[] {
    // Spreadsheets add a picture of the copied cells.
    const hasCells = /<t[dh]\b/i.test(clipboard?.getData('text/html') ?? '')
    if (clipboard?.files.length && !hasCells) return dedupFiles(clipboard.files)
    const threshold = pasteAsFileThresholdRef?.current ?? 0
    const text = clipboard?.getData('text/plain') ?? ''
    if (threshold <= 0 || text.length <= threshold || isInCode) return []
    return [markPastedTextFile(new File([text], PASTED_TEXT_FILENAME, { type: 'text/plain' }), text)]
  }

  /** If the editor takes no files, reports their names and returns true. Text that came with them is inserted instead. */
  function leavesBehind(data: DataTransfer | null): boolean {
    if (onUploadFileRef?.current || !data?.files.length || data.types.some((type) => type !== 'Files')) return false
    onFilesLeftBehind?.(Array.from(data.files, ({ name }) => name))
    return true
  }

  return Extension.create({
    name: 'fileUpload',
    onBeforeCreate() {
      if (collaboration) shareUploads(this.editor, collaboration)
    },
    addProseMirrorPlugins() {
      const { editor } = this
      return [
        new Plugin({
          key: new PluginKey('fileUpload'),
          props: {
            handlePaste: ({ state }, { clipboardData }) => {
              const handler = onUploadFileRef?.current
              const files = handler ? filesOf(clipboardData, Boolean(state.selection.$from.parent.type.spec.code)) : []
              if (!handler || files.length === 0) return leavesBehind(clipboardData)
              void uploadInOrder(editor, files, handler)
              return true
            },
            handleDrop: (view, { dataTransfer, clientX, clientY }) => {
              const handler = onUploadFileRef?.current
              const files = dedupFiles(dataTransfer?.files ?? [])
              if (!handler || files.length === 0) return leavesBehind(dataTransfer)
              const place = view.posAtCoords({ left: clientX, top: clientY })
              const { doc, schema, tr } = view.state
              // Between blocks, because inserting a file at the pointer would split the paragraph.
              const block = new Slice(Fragment.from(schema.node('image')), 0, 0)
              const point = place && dropPoint(doc, place.pos, block)
              if (typeof point === 'number') view.dispatch(tr.setSelection(new GapCursor(doc.resolve(point))))
              for (const file of files) void uploadAndInsertFile(editor, file, handler)
              return true
            },
            handleDOMEvents: {
              copy: ({ state }) => keepCopiedFiles(state.selection.content().content),
              cut: ({ state }) => keepCopiedFiles(state.selection.content().content, editor),
            },
            transformPastedHTML: (html) => takeOverFiles(editor, html, onUploadFileRef?.current, onFilesLeftBehind),
          },
          appendTransaction: (transactions, _before, { doc, tr }) => {
            const ended = endedUploadsOf(editor)
            const isNeeded =
              ended.size > 0 && transactions.some(({ docChanged }) => docChanged) && hasUploadingNode(doc)
            return isNeeded && settleEndedUploads(tr, ended) ? tr : null
          },
        }),
      ]
    },
  })
}
