/*
 * Lays out a whole archive in one buffer whose size is computed beforehand: a local header, name
 * and data for each file, then a central header and name for each, then the end record. A single
 * cursor, `at`, moves through all parts, so they must be written in this order. The first pass
 * returns the offset of each local header, and the second pass stores it in the central one.
 */
import { crc32 } from './crc32.ts'
import { CENTRAL_FILE_HEADER, END_OF_CENTRAL_DIRECTORY, LOCAL_FILE_HEADER, viewOf, type ZipFile } from './zip-format.ts'

const VERSION = 20
/**
 * Bit 11 of the flags. Without it, a reader may decode names in an old code page.
 */
const NAMES_ARE_UTF8 = 0x0800

/** Creates an archive without compression and timestamps, so that the same files always result in the same bytes. */
export function writeZip(files: readonly ZipFile[]): Uint8Array<ArrayBuffer> {
  // The encoded names are kept, because the headers need lengths in bytes, not in characters.
  const entries = files.map(({ path, data }) => ({ name: new TextEncoder().encode(path), data, crc: crc32(data) }))
  // A name counts twice, because both headers carry it. One file `a` with 1 byte of data needs 22
  // + 30 + 46 + 2 + 1 = 101 bytes.
  const size = entries.reduce(
    (sum, { name, data }) => sum + LOCAL_FILE_HEADER.size + CENTRAL_FILE_HEADER.size + 2 * name.length + data.length,
    END_OF_CENTRAL_DIRECTORY.size,
  )
  const archive = new Uint8Array(size)
  const view = viewOf(archive)
  let at = 0

  // These fields are the same in both headers of a file, starting with the version.
  const writeShared = (start: number, { name, data, crc }: (typeof entries)[number]) => {
    // The bytes from `start + 4` to `start + 9` stay zero: method 0 means stored, and time and
    // date are left empty. Both sizes are `data.length` for the same reason.
    view.setUint16(start, VERSION, true)
    view.setUint16(start + 2, NAMES_ARE_UTF8, true)
    view.setUint32(start + 10, crc, true)
    view.setUint32(start + 14, data.length, true)
    view.setUint32(start + 18, data.length, true)
    view.setUint16(start + 22, name.length, true)
  }
  const append = (bytes: Uint8Array) => {
    archive.set(bytes, at)
    at += bytes.length
  }

  const offsets = entries.map((entry) => {
    const offset = at
    view.setUint32(at, LOCAL_FILE_HEADER.signature, true)
    writeShared(at + 4, entry)
    at += LOCAL_FILE_HEADER.size
    append(entry.name)
    append(entry.data)
    return offset
  })
  const directory = at
  for (const [index, entry] of entries.entries()) {
    view.setUint32(at, CENTRAL_FILE_HEADER.signature, true)
    view.setUint16(at + 4, VERSION, true)
    // The central header has one more version field, so the shared fields start at 6 instead of 4.
    writeShared(at + 6, entry)
    view.setUint32(at + 42, offsets[index]!, true)
    at += CENTRAL_FILE_HEADER.size
    append(entry.name)
  }
  view.setUint32(at, END_OF_CENTRAL_DIRECTORY.signature, true)
  view.setUint16(at + 8, entries.length, true)
  view.setUint16(at + 10, entries.length, true)
  // `at` still points to the start of the end record here, so the difference is the length of the
  // central directory.
  view.setUint32(at + 12, at - directory, true)
  view.setUint32(at + 16, directory, true)
  return archive
}
