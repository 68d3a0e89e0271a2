/*
 * Shows the store's screenshot of a theme in one mode. The query delivers the image data, which
 * becomes an object URL for the image element. A skeleton fills the space until then, and a short
 * text replaces it if the query ends without data.
 */
import type { StoreTheme, ThemeMode } from '@quorvel/core/api/endpoints/theme-store.ts'
import { storeThemeScreenshotOptions } from '@quorvel/core/appearance/store/theme-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useObjectUrl } from '@quorvel/ui/hooks/use-object-url.ts'
import { useQuery } from '@tanstack/react-query'

export function ThemeScreenshot({ theme, mode }: { theme: StoreTheme; mode: ThemeMode }) {
  const { t } = useT('settings')
  const { data, isLoading } = useQuery(storeThemeScreenshotOptions(theme, mode))
  const address = useObjectUrl(data)
  if (address)
    return (
      <img
        src={address}
        alt={t(($) => $.appearance.store.screenshot_alt, {
          name: theme.name,
          mode: t(($) => $.appearance.mode[mode]),
        })}
        draggable={false}
        className="size-full object-cover object-top"
      />
    )
  // Data without an address means that the object URL isn't there yet. Without this check, the
  // text for a missing preview could appear just before the image.
  if (isLoading || data) return <Skeleton className="size-full rounded-none" />
  return (
    <p className="flex size-full items-center justify-center text-caption text-muted-foreground">
      {t(($) => $.appearance.store.no_preview)}
    </p>
  )
}
