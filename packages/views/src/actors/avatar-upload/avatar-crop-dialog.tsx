/*
 * Lets the user choose which part of an image becomes an avatar and hands the result to the owner
 * as a new file. The cropper reports changes of the view and the selected area in pixels. Both are
 * kept in state here, and `apply` passes the area and the rotation to `cropAvatar`. The dialog
 * neither uploads the file nor closes itself afterwards: the owner does both and reports a running
 * upload through `busy`.
 */
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ImageCropper, type CropArea, type CropView } from '@quorvel/ui/components/image-cropper.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Slider } from '@quorvel/ui/components/slider.tsx'
import { useObjectUrl } from '@quorvel/ui/hooks/use-object-url.ts'
import { RotateCw, ZoomIn, ZoomOut } from 'lucide-react'
import { useRef, useState } from 'react'
import { cropAvatar } from './avatar-image.ts'

const MIN_ZOOM = 1
const MAX_ZOOM = 4
/**
 * The step of the two zoom buttons. The slider moves in finer steps of 0.01.
 */
const ZOOM_STEP = 0.25

export interface AvatarCropDialogProps {
  /** The chosen image file. */
  file: File | null
  open: boolean
  /** True while the cropped image is being uploaded. */
  busy?: boolean
  /** True for the avatars of agents and squads, which are square instead of round. */
  isSquare?: boolean
  /**
   * Also called with false by the cancel button. The owner has to change `open` in response.
   */
  onOpenChange: (open: boolean) => void
  /**
   * Its result isn't awaited, so the owner must handle a failed upload itself. An error that it
   * throws synchronously is shown like an image that failed to load.
   */
  onCropped: (file: File) => void
}

const start: CropView = { crop: { x: 0, y: 0 }, zoom: MIN_ZOOM, rotation: 0 }

/** A dialog in which the user crops, zooms and rotates an image for an avatar. `onCropped` receives the result. */
export function AvatarCropDialog({
  file: given,
  open,
  busy = false,
  isSquare = false,
  onOpenChange,
  onCropped,
}: AvatarCropDialogProps) {
  const { t } = useT('common')
  // Keeps the last file after the property becomes null, so that the image stays visible while the dialog closes.
  const [file, setFile] = useState(given)
  const [view, setView] = useState(start)
  // Undefined until the cropper has reported an area for the current file, which keeps the apply
  // button disabled until then.
  const [croppedAreaPixels, setCroppedAreaPixels] = useState<CropArea>()
  const [loadError, setLoadError] = useState(false)
  // Setting state during rendering makes React render again at once, before the children see the
  // old crop with the new image. It doesn't loop, because `file` equals `given` the second time.
  // Files are compared by identity, so a rerender with the same file keeps the user's crop.
  if (given && given !== file) {
    setFile(given)
    setView(start)
    setCroppedAreaPixels(undefined)
    setLoadError(false)
  }
  const objectUrl = useObjectUrl(file ?? undefined)
  const [isEncoding, setEncoding] = useState(false)
  const encodes = useRef(false)
  // This button gets the initial focus, so that Enter accepts the image without changes.
  const applyButton = useRef<HTMLButtonElement>(null)
  // Covers both phases, the encoding here and the upload by the owner. The view can't be changed
  // in either, so the picture on screen stays the one that is being saved.
  const pending = busy || isEncoding
  // After an error this stays false until another file arrives, because only that clears
  // `loadError`.
  const isReady = !pending && !loadError && objectUrl !== null && croppedAreaPixels !== undefined
  // Rounding removes floating-point remainders and matches the slider's steps of 0.01. The limits
  // are applied last: zooming in from 3.9 gives 4.15, which becomes 4.
  const zoomTo = (zoom: number) =>
    setView((current) => ({ ...current, zoom: clamp(Number(zoom.toFixed(2)), MIN_ZOOM, MAX_ZOOM) }))

  const apply = async () => {
    // The ref stops a second click that arrives before the button is rendered as disabled.
    if (!isReady || !file || encodes.current) return
    // The ref changes at once, while the state below takes effect with the next rendering. Both
    // are needed: one blocks a repeated call, the other updates the buttons.
    encodes.current = true
    setEncoding(true)
    try {
      onCropped(await cropAvatar(file, objectUrl, croppedAreaPixels, view.rotation))
    } catch {
      setLoadError(true)
    } finally {
      // Runs after a failure too. Otherwise the guard above would reject each later attempt, even
      // with a new file.
      encodes.current = false
      setEncoding(false)
    }
  }

  // When the closing animation is over, the kept file is replaced by the current property. If that
  // is null, choosing the same file again counts as new and resets the view. The apply button
  // stays focusable while disabled, since it receives the focus before the image is ready.
  return (
    <Dialog
      open={open}
      isBusy={pending}
      onOpenChange={onOpenChange}
      onOpenChangeComplete={(isOpen) => !isOpen && setFile(given)}
    >
      <DialogContent initialFocus={applyButton}>
        <DialogHeader>
          <DialogTitle>{t(($) => $.avatar_upload.change)}</DialogTitle>
        </DialogHeader>
        <div
          className={cn(
            'theme-dark relative grid aspect-square place-items-center overflow-hidden rounded-card bg-app-shell',
            'px-6 text-center text-label font-normal text-muted-foreground',
            pending && 'pointer-events-none',
          )}
        >
          {loadError ? (
            <p role="alert">{t(($) => $.avatar_crop.load_failed)}</p>
          ) : objectUrl ? (
            <>
              <ImageCropper
                address={objectUrl}
                {...view}
                minZoom={MIN_ZOOM}
                maxZoom={MAX_ZOOM}
                isSquare={isSquare}
                onChange={(change) => !pending && setView((current) => ({ ...current, ...change }))}
                onArea={(next) => !pending && setCroppedAreaPixels(next)}
                onError={() => setLoadError(true)}
              />
              <div className="absolute top-2 right-2">
                <IconButton
                  label={t(($) => $.avatar_crop.rotate)}
                  variant="secondary"
                  disabled={pending}
                  onClick={() => setView((current) => ({ ...current, rotation: (current.rotation + 90) % 360 }))}
                >
                  <RotateCw />
                </IconButton>
              </div>
            </>
          ) : (
            <p>{t(($) => $.avatar_crop.loading)}</p>
          )}
        </div>
        <div className="flex items-center gap-2">
          <IconButton
            label={t(($) => $.avatar_crop.zoom_out)}
            disabled={!isReady}
            onClick={() => zoomTo(view.zoom - ZOOM_STEP)}
          >
            <ZoomOut />
          </IconButton>
          <Slider
            aria-label={t(($) => $.avatar_crop.zoom)}
            min={MIN_ZOOM}
            max={MAX_ZOOM}
            step={0.01}
            value={view.zoom}
            disabled={!isReady}
            onValueChange={(zoom) => zoomTo([zoom].flat()[0] ?? MIN_ZOOM)}
          />
          <IconButton
            label={t(($) => $.avatar_crop.zoom_in)}
            disabled={!isReady}
            onClick={() => zoomTo(view.zoom + ZOOM_STEP)}
          >
            <ZoomIn />
          </IconButton>
        </div>
        <DialogFooter>
          <Button variant="ghost" className="sm:mr-auto" disabled={pending} onClick={() => setView(start)}>
            {t(($) => $.avatar_crop.reset)}
          </Button>
          <Button variant="outline" disabled={pending} onClick={() => onOpenChange(false)}>
            {t(($) => $.avatar_crop.cancel)}
          </Button>
          <Button
            ref={applyButton}
            loading={pending}
            disabled={!pending && !isReady}
            focusableWhenDisabled
            onClick={apply}
          >
            {busy ? t(($) => $.avatar_crop.uploading) : t(($) => $.avatar_crop.apply)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
