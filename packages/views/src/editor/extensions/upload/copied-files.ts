import { api } from '@quorvel/core/api/client.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import type { Editor } from '@tiptap/core'
import type { Fragment } from '@tiptap/pm/model'
import { resolveAttachmentLinkId } from '../../attachments/attachment-link.ts'

/** Returns the id of a file on this server. */
export const attachmentIdOf = (address: string): string | undefined =>
  resolveAttachmentLinkId(address, { ...configStore.getState(), appOrigin: '', attachments: [] })

/** The ids of the files in the text that was copied last, and in the one that was dragged last, separated by spaces. */
const last = { copied: '', dragged: '' }
type Way = keyof typeof last

/** The ids are also in `localStorage`, so that the text can be pasted or dropped in another window. */
const storageKey = (way: Way) => `quorvel_${way}_files`

function remember(way: Way, ids: Iterable<string>): void {
  last[way] = [...ids].join(' ')
  try {
    localStorage.setItem(storageKey(way), last[way])
  } catch {
    // The storage is full. Another window then doesn't upload the files again, and only links to them.
  }
}

document.addEventListener('dragstart', ({ dataTransfer }) =>
  remember('dragged', dataTransfer?.getData('text/html').match(/[\da-f-]{36}/gi) ?? []),
)

/** Whether a file was copied or dragged in this application. The HTML of a website can contain the address of any file, too. */
export const wasCopied = (id: string): boolean =>
  (['copied', 'dragged'] as const).some((way) => `${last[way]} ${localStorage.getItem(storageKey(way))}`.includes(id))

let stop = new AbortController()
let cutFrom: Editor | undefined
let contents = new Map<string, Promise<Blob | undefined>>()

/**
 * Loads the files of a text that is being copied, because people often delete the text before they paste it, and the server deletes the
 * files with it. Loads them one by one, so that other requests don't have to wait.
 */
export function keepCopiedFiles(copied: Fragment, cutFromEditor?: Editor): void {
  stop.abort()
  stop = new AbortController()
  const { signal } = stop
  cutFrom = cutFromEditor
  contents = new Map()
  let previous: Promise<unknown> = Promise.resolve()
  copied.descendants(({ attrs }) => {
    const id = attachmentIdOf(attrs['src'] ?? attrs['href'] ?? '')
    if (!id) return
    const content = previous.then(() => api.getAttachmentBlob(id, signal)).catch(() => undefined)
    contents.set(id, content)
    previous = content
  })
  remember('copied', contents.keys())
}

/** Whether a file was cut from this text and is now pasted into it again. */
export const isMovedWithin = (editor: Editor, id: string): boolean => cutFrom === editor && contents.has(id)

export const loadCopiedFile = async (id: string): Promise<Blob> =>
  (await contents.get(id)) ?? (await api.getAttachmentBlob(id))
