import type { CropArea } from '@quorvel/ui/components/image-cropper.tsx'

/** Width and height of a stored avatar, in pixels. */
const SIZE = 512
const JPEG_QUALITY = 0.9

let canEncodeWebp: boolean | undefined

/** Returns whether the browser can encode WebP. Browsers that can't do so return another format without an error. */
export function supportsWebpEncode(): boolean {
  if (canEncodeWebp === undefined) {
    try {
      const canvas = document.createElement('canvas')
      canvas.width = canvas.height = 1
      canEncodeWebp = canvas.toDataURL('image/webp').startsWith('data:image/webp')
    } catch {
      canEncodeWebp = false
    }
  }
  return canEncodeWebp
}

export interface AvatarEncoding {
  /** Width and height of the encoded image, in pixels. */
  output: number
  type: string
  quality: number
  /** The background colour. Only needed for formats without transparency. */
  background?: string
}

const avatarEncoding = (): AvatarEncoding =>
  supportsWebpEncode()
    ? { output: SIZE, type: 'image/webp', quality: JPEG_QUALITY }
    : { output: SIZE, type: 'image/jpeg', quality: JPEG_QUALITY, background: '#ffffff' }

/** Returns the selected part of an image as a WebP or JPEG file. Only the extension of the file's name changes. */
export async function cropAvatar(file: File, address: string, area: CropArea, rotation: number): Promise<File> {
  const encoding = avatarEncoding()
  const blob = await getCroppedAvatarBlob(address, area, rotation, encoding)
  const name = file.name.replace(/\.[^.]*$/, '') || 'avatar'
  return new File([blob], `${name}.${blob.type === 'image/webp' ? 'webp' : 'jpg'}`, { type: blob.type })
}

/** Returns the selected part of an image. `area` is relative to the bounding box of the rotated image. */
export async function getCroppedAvatarBlob(
  address: string,
  area: CropArea,
  rotation: number,
  { output, type, quality, background }: AvatarEncoding,
): Promise<Blob> {
  const picture = new Image()
  picture.src = address
  await picture.decode()
  const { naturalWidth: width, naturalHeight: height } = picture

  const angle = (rotation * Math.PI) / 180
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))]
  const turned = createCanvas(Math.round(width * cos + height * sin), Math.round(width * sin + height * cos))
  turned.context.translate(turned.canvas.width / 2, turned.canvas.height / 2)
  turned.context.rotate(angle)
  turned.context.drawImage(picture, -width / 2, -height / 2)

  const { canvas, context } = createCanvas(output, output)
  context.imageSmoothingQuality = 'high'
  if (background) {
    context.fillStyle = background
    context.fillRect(0, 0, output, output)
  }
  context.drawImage(turned.canvas, area.x, area.y, area.width, area.height, 0, 0, output, output)
  return canvasToBlob(canvas, type, quality)
}

export function createCanvas(width: number, height: number) {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Canvas 2D context unavailable')
  return { canvas, context }
}

export const canvasToBlob = (canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> =>
  new Promise((resolve, reject) => {
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('The image could not be encoded'))), type, quality)
  })
