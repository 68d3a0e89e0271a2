/*
 * Assembles an archive in memory in three parts: the files with their local headers, the central
 * directory, and the end record. The directory stores the offset of each file, so the offsets are
 * summed up while the bodies are built.
 */
import { deflateRawSync } from 'node:zlib'

/** Creates a zip archive with compressed and uncompressed files, as common tools do. */
export function zip(files: Record<string, string | Uint8Array>): Buffer {
  const entries = Object.entries(files).map(([path, content], index) => {
    const file = typeof content === 'string' ? Buffer.from(content) : content
    // Files alternate by position: the first is deflated, the second stored, the third deflated.
    const method = index % 2 === 0 ? 8 : 0
    const bytes = method === 8 ? deflateRawSync(file) : Buffer.from(file)
    // These 26 bytes are the same in a local header and a directory entry, so both reuse them.
    const head = Buffer.alloc(26)
    head.writeUInt16LE(20, 0)
    head.writeUInt16LE(method, 4)
    head.writeUInt32LE(bytes.length, 14)
    head.writeUInt32LE(file.length, 18)
    head.writeUInt16LE(Buffer.byteLength(path), 22)
    return { path: Buffer.from(path), head, bytes }
  })
  const bodies: Buffer[] = []
  const list: Buffer[] = []
  let offset = 0
  for (const { path, head, bytes } of entries) {
    const body = Buffer.concat([Buffer.from('PK\u0003\u0004', 'latin1'), head, path, bytes])
    const place = Buffer.alloc(14)
    place.writeUInt32LE(offset, 10)
    list.push(Buffer.concat([Buffer.from('PK\u0001\u0002\u0014\u0000', 'latin1'), head, place, path]))
    bodies.push(body)
    offset += body.length
  }
  const end = Buffer.alloc(22)
  end.write('PK\u0005\u0006', 'latin1')
  end.writeUInt16LE(entries.length, 10)
  // After the loop, offset is the length of all bodies, which is where the directory starts.
  end.writeUInt32LE(offset, 16)
  return Buffer.concat([...bodies, ...list, end])
}
