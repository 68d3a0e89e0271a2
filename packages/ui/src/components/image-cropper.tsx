import { cn } from '@quorvel/core/lib/cn.ts'
import Cropper, { type Area } from 'react-easy-crop'

/** The selected area, in pixels of the bounding box around the rotated image. */
export type CropArea = Area

export interface CropView {
  /** The offset of the image from the centre. */
  crop: { x: number; y: number }
  zoom: number
  /** The rotation of the image in degrees. */
  rotation: number
}

export interface ImageCropperProps extends CropView {
  address: string
  minZoom: number
  maxZoom: number
  /** Shows the crop area with the avatar shape of agents and squads instead of people. */
  isSquare?: boolean
  onChange: (change: Partial<CropView>) => void
  onArea: (area: CropArea) => void
  onError: () => void
}

/**
 * Crops an image to an avatar. The image can be moved by dragging, touch and arrow keys, and zoomed by wheel or pinch.
 * Fills its container.
 */
export const ImageCropper = ({
  address,
  crop,
  zoom,
  rotation,
  minZoom,
  maxZoom,
  isSquare,
  onChange,
  onArea,
  onError,
}: ImageCropperProps) => (
  <Cropper
    image={address}
    aspect={1}
    showGrid={false}
    {...{ crop, zoom, rotation, minZoom, maxZoom }}
    onCropChange={(next) => onChange({ crop: next })}
    onZoomChange={(next) => onChange({ zoom: next })}
    onRotationChange={(next) => onChange({ rotation: next })}
    onCropComplete={(_, area) => onArea(area)}
    mediaProps={{ alt: '', onError }}
    classes={{
      // The library draws the outside area as a shadow in the text colour.
      cropAreaClassName: cn('border-input! text-overlay!', isSquare ? 'rounded-avatar-agent!' : 'rounded-avatar!'),
    }}
  />
)
