import { crc32, deflateSync, inflateSync } from 'node:zlib'

export interface Picture {
  width: number
  height: number
  /** The RGBA values of each pixel, row by row. */
  pixels: Uint8Array
}

const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])

export function encodePng({ width, height, pixels }: Picture): Buffer {
  const rows = Buffer.alloc(height * (width * 4 + 1))
  for (let row = 0; row < height; row++)
    rows.set(pixels.subarray(row * width * 4, (row + 1) * width * 4), row * (width * 4 + 1) + 1)
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 6], 8) // 8 bits per channel, RGBA
  const chunk = (type: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
    const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    check.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, check])
  }
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** Returns the size of a PNG image. The first 24 bytes of the file are sufficient. */
export function pngSize(bytes: Buffer): { width: number; height: number } | undefined {
  const head = bytes.subarray(0, 24)
  if (head.length < 24 || !head.subarray(0, 8).equals(signature)) return undefined
  return { width: head.readUInt32BE(16), height: head.readUInt32BE(20) }
}

/** Decodes a row. PNG stores each row as the difference from its neighbours to the left and above. */
function unfilter(type: number, row: Uint8Array, above: Uint8Array, step: number): void {
  for (let at = 0; at < row.length; at++) {
    const [left, up, corner] = [row[at - step] ?? 0, above[at] ?? 0, above[at - step] ?? 0]
    const distances = [Math.abs(up - corner), Math.abs(left - corner), Math.abs(left + up - 2 * corner)] as const
    const paeth =
      distances[0] <= distances[1] && distances[0] <= distances[2] ? left : distances[1] <= distances[2] ? up : corner
    row[at]! += [0, left, up, (left + up) >> 1, paeth][type] ?? 0
  }
}

/** Decodes the usual format of screenshots: 8 bits per channel, RGB or RGBA, not interlaced. Returns undefined for all others. */
function decodePng(bytes: Uint8Array): Picture | undefined {
  const file = Buffer.from(bytes)
  const size = pngSize(file)
  const channels = { 2: 3, 6: 4 }[file[25] ?? 0]
  if (!size || !channels || file[24] !== 8 || file[28] !== 0) return undefined
  const parts: Buffer[] = []
  for (let at = 8; at + 8 <= file.length; at += file.readUInt32BE(at) + 12)
    if (file.toString('latin1', at + 4, at + 8) === 'IDAT')
      parts.push(file.subarray(at + 8, at + 8 + file.readUInt32BE(at)))
  const rows = inflateSync(Buffer.concat(parts))
  const { width, height } = size
  const pixels = new Uint8Array(width * height * 4).fill(255)
  let above = new Uint8Array(width * channels)
  for (let y = 0; y < height; y++) {
    const start = y * (width * channels + 1)
    const row = new Uint8Array(rows.subarray(start + 1, start + 1 + width * channels))
    unfilter(rows[start] ?? 0, row, above, channels)
    for (let x = 0; x < width; x++) pixels.set(row.subarray(x * channels, (x + 1) * channels), (y * width + x) * 4)
    above = row
  }
  return { ...size, pixels }
}

/** Scales an image down to the given width by averaging pixels. Returns undefined for unsupported formats. */
export function shrinkPng(bytes: Uint8Array, most: number): Buffer | undefined {
  const picture = decodePng(bytes)
  if (!picture) return undefined
  const factor = Math.ceil(picture.width / most)
  const [width, height] = [Math.floor(picture.width / factor), Math.max(1, Math.floor(picture.height / factor))]
  const pixels = new Uint8Array(width * height * 4)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      for (let channel = 0; channel < 4; channel++) {
        let sum = 0
        for (let inner = 0; inner < factor * factor; inner++) {
          const [fromX, fromY] = [x * factor + (inner % factor), y * factor + Math.floor(inner / factor)]
          sum += picture.pixels[(fromY * picture.width + fromX) * 4 + channel] ?? 0
        }
        pixels[(y * width + x) * 4 + channel] = Math.round(sum / factor ** 2)
      }
  return encodePng({ width, height, pixels })
}
