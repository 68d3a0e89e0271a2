/*
 * Lets the user type a short text and pick a colour, previews the avatar at several sizes, and
 * turns the draft into an image file. The previews and the final drawing share the helpers for
 * normalising, font ratio and text colour. Applying draws the file and passes it to `onGenerated`.
 * From there the caller is in charge: it reports the upload through `busy` and closes the dialog
 * through `open`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useId, useRef, useState } from 'react'
import {
  defaultAvatarText,
  normalizeAvatarText,
  renderTextAvatar,
  TEXT_AVATAR_COLORS,
  TEXT_AVATAR_DEFAULT_COLOR,
  textAvatarFontRatio,
  textAvatarTextColor,
} from './text-avatar.ts'
import { DialogForm } from '../../modals/dialog-form.tsx'

/** The sizes in pixels at which the application shows avatars. */
const PREVIEW_SIZES = [56, 40, 32, 24, 20]

interface TextAvatarPreviewProps {
  text: string
  color: string
  /** The size of the preview in pixels. */
  size: number
}

/**
 * Scales the font with the preview: one character at 40 pixels gets 40 × 0.56 = 22.4 pixels. The
 * final drawing also shrinks text that is too wide, which this preview doesn't do.
 */
const TextAvatarPreview = ({ text, color, size }: TextAvatarPreviewProps) => (
  <span
    aria-hidden
    className="grid flex-none place-items-center overflow-hidden rounded-full leading-none font-semibold select-none"
    style={{
      width: size,
      height: size,
      background: color,
      color: textAvatarTextColor(color),
      fontSize: size * textAvatarFontRatio(text),
    }}
  >
    {text}
  </span>
)

export interface TextAvatarDialogProps {
  open: boolean
  /** The name of the avatar's owner. Its first characters are the initial text. */
  name: string
  /** True while the image is being uploaded. */
  busy?: boolean
  onOpenChange: (open: boolean) => void
  /**
   * The result isn't awaited, so the caller has to show its progress through `busy`.
   */
  onGenerated: (file: File) => void
}

/** A dialog that creates an avatar from one or two characters on a coloured background. */
export function TextAvatarDialog({ open, name, busy = false, onOpenChange, onGenerated }: TextAvatarDialogProps) {
  const { t } = useT('common')
  // Can hold raw input while an input method is composing. Use `shown` for anything that is
  // displayed or drawn.
  const [text, setText] = useState('')
  const [color, setColor] = useState<string>(TEXT_AVATAR_DEFAULT_COLOR)
  const [hasFailed, setFailed] = useState(false)
  // The name for which the text was last initialised, or undefined while the dialog is closed.
  const [openedFor, setOpenedFor] = useState<string>()
  // Sets state during rendering, so the dialog never appears with the text of an earlier opening.
  // Storing the name makes the condition false on the next pass, which prevents an endless loop.
  // For "Mira Halvorsen" the text starts as "MH". Closing clears the stored name, so opening again
  // for the same name starts afresh, while the chosen colour is kept.
  if (open && openedFor !== name) {
    setOpenedFor(name)
    setText(defaultAvatarText(name))
    setFailed(false)
  } else if (!open && openedFor !== undefined) setOpenedFor(undefined)

  const field = useRef<HTMLInputElement>(null)
  const colorsId = useId()
  const [isDrawing, setDrawing] = useState(false)
  const draws = useRef(false)
  // Covers both phases: drawing, which happens here, and uploading, which the caller reports.
  const pending = busy || isDrawing
  const shown = normalizeAvatarText(text)
  const canSave = shown !== '' && !pending

  const save = async () => {
    // The ref stops a second click that arrives before the button is rendered as disabled.
    if (!canSave || draws.current) return
    draws.current = true
    setDrawing(true)
    try {
      // `AvatarUploadControl` sets its busy state during this call, before `isDrawing` ends below,
      // so the form stays pending between the two phases. A later rejection of the upload isn't
      // caught here.
      onGenerated(await renderTextAvatar(shown, color))
    } catch {
      setFailed(true)
    } finally {
      // Runs after a failure too, so that the user can try again.
      draws.current = false
      setDrawing(false)
    }
  }

  // `canSave` is also false while work is pending, so `disabled` excludes that case and applies
  // just to an empty text. `isBusy` covers the rest.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent initialFocus={field}>
        <DialogForm
          title={t(($) => $.text_avatar.title)}
          cancelLabel={t(($) => $.avatar_crop.cancel)}
          submitLabel={busy ? t(($) => $.avatar_crop.uploading) : t(($) => $.avatar_crop.apply)}
          isBusy={pending}
          disabled={!pending && !canSave}
          onCancel={() => onOpenChange(false)}
          onSubmit={() => void save()}
        >
          <div
            role="img"
            aria-label={t(($) => $.text_avatar.preview)}
            className="flex items-center justify-center gap-4 rounded-card bg-surface-sunken py-5"
          >
            {PREVIEW_SIZES.map((size) => (
              <TextAvatarPreview key={size} text={shown} color={color} size={size} />
            ))}
          </div>
          <div className="flex flex-col gap-1.5">
            <Label htmlFor="text-avatar-input">{t(($) => $.text_avatar.text_label)}</Label>
            <Input
              ref={field}
              id="text-avatar-input"
              aria-describedby={`${colorsId}-hint`}
              autoComplete="off"
              value={text}
              onChange={(event) => {
                setFailed(false)
                // Normalising during a composition would change the text under the input method
                // and could break it off. The raw value is kept until the composition ends, and is
                // normalised then.
                const { isComposing } = event.nativeEvent as InputEvent
                setText(isComposing ? event.target.value : normalizeAvatarText(event.target.value))
              }}
              onCompositionEnd={(event) => setText(normalizeAvatarText(event.currentTarget.value))}
            />
            <p id={`${colorsId}-hint`} className="text-caption text-muted-foreground">
              {t(($) => $.text_avatar.text_hint)}
            </p>
          </div>
          <div className="flex flex-col gap-2">
            <span id={colorsId} className="text-label">
              {t(($) => $.text_avatar.color_label)}
            </span>
            <div role="group" aria-labelledby={colorsId} className="grid w-fit grid-cols-5 gap-2.5">
              {TEXT_AVATAR_COLORS.map((preset) => (
                <button
                  key={preset}
                  type="button"
                  aria-label={preset}
                  aria-pressed={preset === color}
                  disabled={pending}
                  className="size-7 rounded-full inset-ring-2 inset-ring-transparent aria-pressed:outline-2 aria-pressed:outline-offset-2 aria-pressed:outline-foreground focus-visible:outline-ring"
                  style={{ background: preset }}
                  onClick={() => setColor(preset)}
                />
              ))}
            </div>
          </div>
          {hasFailed && (
            <p role="alert" className="text-label font-normal text-destructive">
              {t(($) => $.text_avatar.render_failed)}
            </p>
          )}
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
