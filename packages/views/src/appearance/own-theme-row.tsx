/*
 * Shows one settings row with the actions for a user's own themes: opening the guide, opening the
 * theme folder, importing, and duplicating the current theme. The import itself belongs to
 * `useThemeImport`, which supplies the two menu handlers and an element that the row has to
 * render. Duplicating is handled here: its outcome, whether returned or thrown, ends in exactly
 * one toast.
 */
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { BookOpen, ChevronDown, Copy, FileArchive, Folder, FolderOpen } from 'lucide-react'
import { toast } from 'sonner'
import { openExternal } from '../platform/open-external.ts'
import { themeFolderAPI } from '../platform/theme-folder.ts'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { duplicateTheme } from './duplicate-theme.ts'
import { themeGuideUrl } from './theme-guide.ts'
import { useThemeImport } from './install/use-theme-import.tsx'

/** A settings row with buttons for importing a theme and for copying the current one. */
export function OwnThemeRow({ theme }: { theme: ThemeRecord }) {
  const { t } = useT('settings')
  // The guide button opens this URL, and `duplicateTheme` receives the same one, so both refer to
  // the guide in the user's language.
  const guideUrl = themeGuideUrl(useLocale())
  const name = useThemeLabel()(theme)
  // `element` is what the hook itself draws. It's rendered at the end of the row and must stay
  // mounted along with the two menu items that use the hook's handlers.
  const { chooseZip, chooseFolder, element } = useThemeImport()
  // If this is falsy, the button that opens the theme folder is left out.
  const folder = themeFolderAPI()

  const duplicate = async () => {
    // A rejection is turned into the same shape as a returned failure, so that one branch below
    // reports both. Without the catch, the menu's `void duplicate()` would leave the rejection
    // unhandled and the user without a message. `as const` keeps `ok` and `reason` as literal
    // types, which the checks below need for narrowing.
    const result = await duplicateTheme(theme, guideUrl).catch(
      (error: unknown) => ({ ok: false, reason: 'error', error: messageOf(error) }) as const,
    )
    // Failures are handled first, because only successful results are told apart by `file`: with
    // it the message names the file, otherwise the theme. Full storage has its own text, while
    // other failures include the error.
    if (!result.ok)
      toast.error(
        result.reason === 'storage_full'
          ? t(($) => $.appearance.import.storage_full)
          : t(($) => $.appearance.tools.duplicate_failed, { error: result.error }),
      )
    else if ('file' in result) toast.success(t(($) => $.appearance.tools.duplicated_web, { file: result.file }))
    else toast.success(t(($) => $.appearance.tools.duplicated_desktop, { name: result.name }))
  }
  return (
    <SettingsRow
      anchor="theme-import"
      label={
        <span className="flex items-center gap-2">
          {t(($) => $.appearance.own.title)}
          <Badge variant="secondary">{t(($) => $.appearance.import.beta)}</Badge>
        </span>
      }
      description={t(($) => $.appearance.own.description)}
    >
      <div className="flex items-center gap-1">
        <IconButton label={t(($) => $.appearance.tools.guide)} onClick={() => openExternal(guideUrl)}>
          <BookOpen size={16} />
        </IconButton>
        {folder && (
          <IconButton label={t(($) => $.appearance.tools.open_folder)} onClick={() => void folder.openThemeFolder()}>
            <FolderOpen size={16} />
          </IconButton>
        )}
        <DropdownMenu>
          <DropdownMenuTrigger render={<Button variant="outline" size="sm" className="ml-1" />}>
            {t(($) => $.appearance.import.button)}
            <ChevronDown size={14} />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuItem onClick={chooseZip}>
              <FileArchive />
              {t(($) => $.appearance.import.from_zip)}
            </DropdownMenuItem>
            <DropdownMenuItem onClick={chooseFolder}>
              <Folder />
              {t(($) => $.appearance.import.from_folder)}
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem onClick={() => void duplicate()}>
              <Copy />
              {t(($) => $.appearance.tools.duplicate, { name })}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </div>
      {element}
    </SettingsRow>
  )
}
