/*
 * Tests the zip reader with archives from the writer. Refused archives are mostly made by changing
 * one header field of a good archive at its fixed offset. This works because the writer adds no
 * archive comment, so the end record takes exactly the last 22 bytes and leads to the central
 * directory.
 */
import { deflateRawSync } from 'node:zlib'
import { expect, it } from 'vitest'
import { crc32 } from './crc32.ts'
import { inflate, readZip } from './read-zip.ts'
import { writeZip } from './write-zip.ts'
import { viewOf, type ZipFile } from './zip-format.ts'

const bytes = (text: string) => new TextEncoder().encode(text)
/**
 * The second path covers names beyond ASCII. The data has 2 + 5 = 7 bytes, which is the exact
 * limit passed to `readZip` below.
 */
const files: ZipFile[] = [
  { path: 'manifest.json', data: bytes('{}') },
  { path: 'fonts/明朝.woff2', data: bytes('12345') },
]
/** The signature of the first header in the central directory. */
const central = (archive: Uint8Array) => viewOf(archive).getUint32(archive.length - 22 + 16, true)

/**
 * `directory` is the offset of the first central header, so the changes affect `manifest.json`.
 */
const changed = (change: (view: DataView, directory: number) => void) => {
  const archive = writeZip(files)
  change(viewOf(archive), central(archive))
  return archive
}

/** An archive with one deflated file. `size` can differ from its real size. */
function deflated(data: Uint8Array, size = data.length): Uint8Array {
  // The writer stores the packed bytes as they are. Changing the method to 8 and the size in the
  // central header is enough, because the reader takes both from there and not from the local
  // header.
  const archive = writeZip([{ path: 'a', data: deflateRawSync(data) }])
  const view = viewOf(archive)
  view.setUint16(central(archive) + 10, 8, true)
  view.setUint32(central(archive) + 24, size, true)
  return archive
}

it('reads what it wrote, also behind a long comment', async () => {
  // The standard check value of CRC-32, so the table is tested independently of the reader.
  expect(crc32(bytes('123456789'))).toBe(0xcbf43926)
  const archive = writeZip(files)
  expect(await readZip(archive, 7)).toEqual({ ok: true, files })
  // 65,535 bytes are the longest comment possible, so the end record lies at the last position
  // that the reader searches.
  expect(await readZip(new Uint8Array([...archive, ...new Uint8Array(65_535)]), 7)).toEqual({ ok: true, files })
  expect(await readZip(writeZip([]), 0)).toEqual({ ok: true, files: [] })
})

it('unpacks deflated files', async () => {
  const data = bytes('theme '.repeat(40_000))
  const read = await readZip(deflated(data), data.length)
  expect(read.ok && Buffer.compare(read.files[0]!.data, data)).toBe(0)
})

// Fully unpacked, the data would take 30 MB. Memory growth below 5 MB shows that reading ended
// early, which the result alone can't show.
it('stops at the first byte beyond the stated size', async () => {
  const bomb = deflateRawSync(new Uint8Array(30_000_000))
  const before = process.memoryUsage().arrayBuffers
  expect(await inflate(bomb, 1000)).toBeUndefined()
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(5_000_000)
})

// 21 bytes are one less than an end record. The stated 1025 bytes exceed the cap of 1024 before
// anything is unpacked. With a count of 3, the reader looks for a third header where the end
// record begins, and finds another signature.
it.each([
  { when: 'too short', archive: new Uint8Array(21), problem: 'not_a_zip' },
  { when: 'beyond the cap', archive: deflated(bytes('a'), 1025), problem: 'too_large' },
  { when: 'one byte longer than stated', archive: deflated(bytes('ab'), 1), problem: 'damaged' },
  { when: 'one byte shorter than stated', archive: deflated(bytes('ab'), 3), problem: 'damaged' },
  { when: 'encrypted', archive: changed((view, at) => view.setUint16(at + 8, 1, true)), problem: 'encrypted' },
  {
    when: 'packed by another method',
    archive: changed((view, at) => view.setUint16(at + 10, 12, true)),
    problem: 'unsupported_compression',
  },
  {
    when: 'stored with two sizes',
    archive: changed((view, at) => view.setUint32(at + 24, 3, true)),
    problem: 'damaged',
  },
  {
    when: 'pointing behind its end',
    archive: changed((view, at) => view.setUint32(at + 42, 9999, true)),
    problem: 'damaged',
  },
  {
    when: 'missing a header',
    archive: changed((view) => view.setUint16(view.byteLength - 22 + 10, 3, true)),
    problem: 'damaged',
  },
])('refuses an archive that is $when', async ({ archive, problem }) => {
  expect(await readZip(archive, 1024)).toEqual({ ok: false, problem })
})
