import type { StoreTheme } from '@quorvel/core/api/endpoints/theme-store.ts'
import { installStoreTheme } from '@quorvel/core/appearance/store/install-store-theme.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQueryClient } from '@tanstack/react-query'
import { toast } from 'sonner'

/**
 * Returns a function that installs or updates a theme from the theme store and shows the result as a toast. It never
 * rejects.
 */
export function useStoreThemeInstall(): (theme: StoreTheme) => Promise<void> {
  const { t } = useT('settings')
  const cache = useQueryClient()
  return async (theme) => {
    const { name, version } = theme
    const fail = (description: string) =>
      toast.error(
        t(($) => $.appearance.store.install_failed, { name }),
        { description: description || undefined },
      )
    try {
      const result = await installStoreTheme(cache, theme)
      if (result.ok)
        toast.success(
          result.isUpdate
            ? t(($) => $.appearance.store.updated, { name, version })
            : t(($) => $.appearance.store.installed_toast, { name }),
        )
      else if (result.reason === 'storage_full') toast.error(t(($) => $.appearance.import.storage_full))
      else fail(result.errors.join('\n'))
    } catch (error) {
      fail(messageOf(error))
    }
  }
}
