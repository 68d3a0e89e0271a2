import { cn } from '@quorvel/core/lib/cn.ts'
import Cropper, { type Area } from 'react-easy-crop'

/** In pixels of the box that the turned picture fills. */
export type CropArea = Area

export interface CropView {
  /** How far the picture is moved from the middle. */
  crop: { x: number; y: number }
  zoom: number
  /** In degrees. */
  rotation: number
}

export interface ImageCropperProps extends CropView {
  address: string
  minZoom: number
  maxZoom: number
  /** The window has the outline of people, or of agents and squads. */
  isSquare?: boolean
  onChange: (change: Partial<CropView>) => void
  onArea: (area: CropArea) => void
  onError: () => void
}

/** A picture under a window of an avatar's outline. Dragging, the wheel, two fingers and the arrow keys move it. It fills its place. */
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
      // What lies outside is drawn by its shadow, in the colour of its text.
      cropAreaClassName: cn('border-input! text-overlay!', isSquare ? 'rounded-avatar-agent!' : 'rounded-avatar!'),
    }}
  />
)
