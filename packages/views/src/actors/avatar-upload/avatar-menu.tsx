/*
 * Shows the ways to change an avatar and reports the choice through callbacks, without changing
 * anything itself. Which entries appear depends on the callbacks that the owner passes. The menu
 * starts with a short grid of suggested emojis, and a button there swaps the whole menu for the
 * full picker.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { EmojiPicker } from '@quorvel/ui/components/emoji/emoji-picker.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { AVATAR_EMOJI_SUGGESTIONS } from '@quorvel/ui/lib/avatar.ts'
import { menuCaption, menuRow, menuSeparator } from '@quorvel/ui/lib/menu-styles.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { ImageUp, Type } from 'lucide-react'
import { useState } from 'react'

/**
 * Only the upload is required. Without `onWrite` the text entry is missing, and without `onEmoji`
 * the whole emoji part is.
 */
interface AvatarMenuProps {
  /** The current avatar, if it is an emoji. */
  current: string | null
  onUpload: () => void
  onWrite?: () => void
  onEmoji?: (emoji: string) => void
}

/** The menu for changing an avatar: uploading an image, writing a text or selecting an emoji. */
export function AvatarMenu({ current, onUpload, onWrite, onEmoji }: AvatarMenuProps) {
  const { t } = useT('common')
  // Nothing sets this back to false, so the full picker stays until the menu is unmounted.
  const [showsAll, setShowsAll] = useState(false)
  if (showsAll && onEmoji) return <EmojiPicker onSelect={onEmoji} />
  const row = cn(menuRow, 'w-full hover:bg-accent hover:text-accent-foreground')
  // The wider box fits the emoji grid: 8 columns of 2rem each make 16rem, which is `w-64`. Change
  // the columns, the button size and this width together.
  return (
    <div className={onEmoji ? 'w-64' : 'w-48'}>
      <button type="button" className={row} onClick={onUpload}>
        <ImageUp />
        {t(($) => $.avatar_upload.upload_image)}
      </button>
      {onWrite && (
        <button type="button" className={row} onClick={onWrite}>
          <Type />
          {t(($) => $.avatar_upload.text_icon)}
        </button>
      )}
      {onEmoji && (
        <>
          <div className={menuSeparator} />
          <p className={menuCaption}>{t(($) => $.avatar_upload.emoji_label)}</p>
          <div className="grid grid-cols-8">
            {AVATAR_EMOJI_SUGGESTIONS.map((emoji) => (
              <button
                key={emoji}
                type="button"
                aria-pressed={emoji === current}
                className="grid size-8 place-items-center rounded-sm text-[1.125rem] leading-none hover:bg-accent aria-pressed:bg-surface-selected"
                onClick={() => onEmoji(emoji)}
              >
                {emoji}
              </button>
            ))}
          </div>
          <Button variant="ghost" size="sm" className="mt-1 w-full" onClick={() => setShowsAll(true)}>
            {t(($) => $.avatar_upload.more_emojis)}
          </Button>
        </>
      )}
    </div>
  )
}
