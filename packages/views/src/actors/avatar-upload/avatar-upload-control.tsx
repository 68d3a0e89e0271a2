import { api } from '@quorvel/core/api/client.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { formatAvatarEmoji, parseAvatarEmoji } from '@quorvel/ui/lib/avatar.ts'
import { Camera, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { useFileUpload } from '@quorvel/core/attachments/use-file-upload.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { AvatarCropDialog } from './avatar-crop-dialog.tsx'
import { AvatarFallback, type AvatarVariant } from './avatar-fallback.tsx'
import { AvatarMenu } from './avatar-menu.tsx'
import { TextAvatarDialog } from './text-avatar-dialog.tsx'

/**
 * The result of a callback that saves the avatar. False or a rejection means that saving failed and the caller has
 * already shown the error.
 */
type Saved = void | boolean | Promise<unknown>

export interface AvatarUploadControlProps {
  /** The stored avatar: an image URL, an emoji in the format of `formatAvatarEmoji`, or nothing. */
  value: string | null | undefined
  variant?: AvatarVariant
  name?: string
  /** The size of the avatar in pixels. */
  size?: number
  disabled?: boolean
  /** Called after an image was uploaded. The caller must save its URL. */
  onUploaded: (address: string) => Saved
  /** Called with the selected emoji. Omit it to offer only images. */
  onEmojiSelected?: (value: string) => Saved
  /** Whether the user can also create an avatar from a short text. */
  textIconEnabled?: boolean
  /** Called when the user removes the avatar. Omit it if the avatar can't be removed. */
  onClear?: () => void
  className?: string
  ariaLabel?: string
}

/** An avatar that opens a menu or file dialog for changing it when it is clicked. */
export function AvatarUploadControl({
  value,
  variant = 'member',
  name = '',
  size = 64,
  disabled = false,
  onUploaded,
  onEmojiSelected,
  textIconEnabled = false,
  onClear,
  className,
  ariaLabel,
}: AvatarUploadControlProps) {
  const { t } = useT('common')
  const report = useReportedChange()
  const { upload } = useFileUpload(api)
  const chooser = useRef<HTMLInputElement>(null)
  const [picked, setPicked] = useState<File | null>(null)
  const [isWriting, setWriting] = useState(false)
  const [isMenuOpen, setMenuOpen] = useState(false)
  const [busy, setBusy] = useState(false)
  const [isBroken, setBroken] = useState(false)

  const choose = () => chooser.current?.click()
  const store = async (file: File) => {
    setBusy(true)
    await report(
      async () => {
        const { link } = await upload(file)
        if (!(await persistedByCaller(() => onUploaded(link)))) return
        setBroken(false)
        setPicked(null)
        setWriting(false)
        toast.success(t(($) => $.avatar_upload.updated))
      },
      t(($) => $.avatar_upload.failed),
    )
    setBusy(false)
  }
  const storeEmoji = async (emoji: string) => {
    setMenuOpen(false)
    setBroken(false)
    setBusy(true)
    await persistedByCaller(() => onEmojiSelected?.(formatAvatarEmoji(emoji)))
    setBusy(false)
  }

  const label = ariaLabel ?? t(($) => $.avatar_upload.change)
  const isSquare = variant === 'agent' || variant === 'squad'
  const emoji = parseAvatarEmoji(value)
  const picture = emoji || isBroken ? null : resolvePublicFileUrl(value)
  const hasMenu = onEmojiSelected !== undefined || textIconEnabled
  const outline = isSquare ? 'rounded-avatar-agent' : 'rounded-avatar'
  // The button covers the avatar instead of containing it, so that screen readers also read the avatar's name.
  const button = (
    <button
      type="button"
      aria-label={label}
      disabled={disabled || busy}
      data-busy={busy || undefined}
      className={cn('group/change absolute inset-0', outline)}
      onClick={hasMenu ? undefined : choose}
    >
      {!disabled && (
        <span
          className={cn(
            'theme-dark grid size-full place-items-center bg-overlay text-foreground opacity-0 transition-opacity',
            'group-hover/change:opacity-100 group-focus-visible/change:opacity-100',
            'group-data-busy/change:opacity-100 group-data-popup-open/change:opacity-100',
            outline,
          )}
        >
          {busy ? <Spinner className="text-current" /> : <Camera size={size < 40 ? 14 : 20} />}
        </span>
      )}
    </button>
  )
  return (
    <div className={cn('relative size-fit', className)}>
      <div
        className={cn('grid place-items-center overflow-hidden bg-muted text-muted-foreground select-none', outline)}
        style={{ width: size, height: size }}
      >
        {emoji ? (
          <span role="img" aria-label={name} className="leading-none" style={{ fontSize: size * 0.58 }}>
            {emoji}
          </span>
        ) : picture ? (
          <img src={picture} alt={name} className="size-full object-cover" onError={() => setBroken(true)} />
        ) : (
          <AvatarFallback {...{ variant, name, size }} />
        )}
      </div>
      {hasMenu ? (
        <Popover open={isMenuOpen} onOpenChange={setMenuOpen}>
          <DeferredTooltip content={label} trigger={<PopoverTrigger render={button} />} />
          <PopoverContent align="start" className="w-auto gap-0 p-1">
            <AvatarMenu
              current={emoji}
              onUpload={() => {
                setMenuOpen(false)
                choose()
              }}
              onWrite={
                textIconEnabled
                  ? () => {
                      setMenuOpen(false)
                      setWriting(true)
                    }
                  : undefined
              }
              onEmoji={onEmojiSelected && storeEmoji}
            />
          </PopoverContent>
        </Popover>
      ) : (
        <DeferredTooltip content={label} trigger={button} />
      )}
      {onClear && value && !busy && !disabled && (
        <TooltipHint label={t(($) => $.avatar_upload.remove)}>
          <Button
            variant="outline"
            size="icon-xs"
            aria-label={t(($) => $.avatar_upload.remove)}
            className="absolute -top-1 -right-1 size-5 rounded-full"
            onClick={(event) => {
              event.stopPropagation()
              setBroken(false)
              onClear()
            }}
          >
            <X size={12} />
          </Button>
        </TooltipHint>
      )}
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        onChange={({ currentTarget }) => {
          const [file] = currentTarget.files ?? []
          // Reset, because selecting the same file again would otherwise not fire a change event.
          currentTarget.value = ''
          if (!file) return
          setBroken(false)
          if (file.type.startsWith('image/')) setPicked(file)
          else toast.error(t(($) => $.avatar_upload.select_image))
        }}
      />
      <AvatarCropDialog
        file={picked}
        open={picked !== null}
        busy={busy}
        isSquare={isSquare}
        onOpenChange={(open) => !open && setPicked(null)}
        onCropped={store}
      />
      {textIconEnabled && (
        <TextAvatarDialog open={isWriting} name={name} busy={busy} onOpenChange={setWriting} onGenerated={store} />
      )}
    </div>
  )
}

/** Calls the caller's save function. Resolves to false if saving failed. */
async function persistedByCaller(save: () => Saved): Promise<boolean> {
  try {
    return (await save()) !== false
  } catch {
    return false
  }
}
