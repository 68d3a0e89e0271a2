import { inflateRawSync } from 'node:zlib'

/** An archive that cannot be read. */
export class UnreadableArchive extends Error {}

const largestFile = 8 * 1024 * 1024

/** Returns the files of a zip archive by path. */
export function readZip(bytes: Buffer): Map<string, Buffer> {
  const end = bytes.lastIndexOf(Buffer.from('PK\u0005\u0006', 'latin1'))
  if (end < 0) throw new UnreadableArchive('This is not a zip archive.')
  const files = new Map<string, Buffer>()
  let at = bytes.readUInt32LE(end + 16)
  for (let left = bytes.readUInt16LE(end + 10); left > 0; left -= 1) {
    if (bytes.readUInt32LE(at) !== 0x02014b50) throw new UnreadableArchive('The list of files is damaged.')
    const method = bytes.readUInt16LE(at + 10)
    const packed = bytes.readUInt32LE(at + 20)
    const size = bytes.readUInt32LE(at + 24)
    const [nameLength, extraLength, noteLength] = [28, 30, 32].map((offset) => bytes.readUInt16LE(at + offset)) as [
      number,
      number,
      number,
    ]
    const path = bytes.toString('utf8', at + 46, at + 46 + nameLength)
    const entry = bytes.readUInt32LE(at + 42)
    at += 46 + nameLength + extraLength + noteLength
    if (path.endsWith('/')) continue
    if (size > largestFile || (method !== 0 && method !== 8)) throw new UnreadableArchive(`${path} cannot be read.`)
    const start = entry + 30 + bytes.readUInt16LE(entry + 26) + bytes.readUInt16LE(entry + 28)
    const content = bytes.subarray(start, start + packed)
    // Limits the actual size of the output, because the size that the archive declares could be wrong.
    files.set(path, method === 8 ? inflateRawSync(content, { maxOutputLength: largestFile }) : content)
  }
  return files
}
