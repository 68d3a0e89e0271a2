import { CENTRAL_FILE_HEADER, END_OF_CENTRAL_DIRECTORY, LOCAL_FILE_HEADER, viewOf, type ZipFile } from './zip-format.ts'

export type ZipProblem = 'not_a_zip' | 'damaged' | 'encrypted' | 'too_large' | 'unsupported_compression'
export type ZipReadResult = { ok: true; files: ZipFile[] } | { ok: false; problem: ZipProblem }

const STORED = 0
const DEFLATED = 8
const LONGEST_COMMENT = 0xffff

/**
 * Data is decompressed in small pieces, because one byte can expand to a thousand. The size limit can only be checked
 * after a piece has been expanded in memory.
 */
const PIECE = 1024

async function feed(writable: WritableStream<BufferSource>, data: Uint8Array): Promise<void> {
  const writer = writable.getWriter()
  for (let at = 0; at < data.length; at += PIECE) await writer.write(data.slice(at, at + PIECE))
  await writer.close()
}

/** Decompresses deflated data of a known size. Undefined if it is damaged or has another size. */
export async function inflate(data: Uint8Array, size: number): Promise<Uint8Array | undefined> {
  const output = new Uint8Array(size)
  let length = 0
  const { writable, readable } = new DecompressionStream('deflate-raw')
  const reader = readable.getReader()
  // The read below fails with the same error.
  feed(writable, data).catch(() => {})
  try {
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return length === size ? output : undefined
      if (length + value.length > size) {
        void reader.cancel().catch(() => {})
        return undefined
      }
      output.set(value, length)
      length += value.length
    }
  } catch {
    return undefined
  }
}

/** The last occurrence of the end record's signature. Only the archive's comment may follow it. */
function findEnd(view: DataView): number | undefined {
  const last = view.byteLength - END_OF_CENTRAL_DIRECTORY.size
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--)
    if (view.getUint32(at, true) === END_OF_CENTRAL_DIRECTORY.signature) return at
  return undefined
}

const isHeader = (view: DataView, at: number, { signature, size }: typeof LOCAL_FILE_HEADER) =>
  at + size <= view.byteLength && view.getUint32(at, true) === signature

/**
 * Extracts all files of an archive if their total size is at most `maxBytes`. Paths aren't checked: they can be
 * absolute, lead outside of the folder, or repeat.
 */
export async function readZip(bytes: Uint8Array, maxBytes: number): Promise<ZipReadResult> {
  const refused = (problem: ZipProblem) => ({ ok: false, problem }) as const
  const view = viewOf(bytes)
  const end = findEnd(view)
  if (end === undefined) return refused('not_a_zip')

  const count = view.getUint16(end + 10, true)
  let next = view.getUint32(end + 16, true)
  let total = 0
  const files: ZipFile[] = []
  for (let index = 0; index < count; index++) {
    const at = next
    if (!isHeader(view, at, CENTRAL_FILE_HEADER)) return refused('damaged')
    const nameEnd = at + CENTRAL_FILE_HEADER.size + view.getUint16(at + 28, true)
    next = nameEnd + view.getUint16(at + 30, true) + view.getUint16(at + 32, true)
    const path = new TextDecoder().decode(bytes.subarray(at + CENTRAL_FILE_HEADER.size, nameEnd))
    if (path.endsWith('/')) continue

    if (view.getUint16(at + 8, true) & 1) return refused('encrypted')
    const method = view.getUint16(at + 10, true)
    const packedSize = view.getUint32(at + 20, true)
    const size = view.getUint32(at + 24, true)
    total += size
    if (total > maxBytes) return refused('too_large')

    const local = view.getUint32(at + 42, true)
    if (!isHeader(view, local, LOCAL_FILE_HEADER)) return refused('damaged')
    const start = local + LOCAL_FILE_HEADER.size + view.getUint16(local + 26, true) + view.getUint16(local + 28, true)
    const packed = bytes.subarray(start, start + packedSize)
    if (packed.length < packedSize) return refused('damaged')

    if (method !== STORED && method !== DEFLATED) return refused('unsupported_compression')
    const data = method === DEFLATED ? await inflate(packed, size) : packedSize === size ? packed : undefined
    if (!data) return refused('damaged')
    files.push({ path, data })
  }
  return { ok: true, files }
}
