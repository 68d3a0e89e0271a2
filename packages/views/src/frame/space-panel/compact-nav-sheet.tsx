/*
 * Shows the rail and the current space's panel in a sheet when the sidebar is in compact mode. The
 * open state lives in `useSidebar`, so a control elsewhere can open the sheet, and both the sheet
 * itself and each navigation can close it. The app shell decides whether a panel appears next to
 * the rail.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '@quorvel/ui/components/sheet.tsx'
import { useSidebar } from '@quorvel/ui/components/sidebar.tsx'
import { useMediaQuery } from '@quorvel/ui/hooks/use-media-query.ts'
import { useEffect } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { PanelContent } from '../panels/panel-content.tsx'
import { PanelScrollFadeContext } from '../../layout/list-column/panel-contexts.ts'
import { AppRail } from '../rail/app-rail.tsx'

/** A sheet for narrow windows that contains the rail and the panel of the current space. */
export function CompactNavSheet() {
  const { t } = useT('layout')
  const { isCompact, openMobile, setOpenMobile } = useSidebar()
  const { pathname, searchParams } = useNavigation()
  // The effect below compares this string by value. A new `searchParams` object with the same
  // content therefore doesn't close the sheet, but a changed filter in the address does, even if
  // the path stays the same.
  const query = searchParams.toString()
  // Without a shell, or for a space without a panel, the sheet contains only the rail.
  const shell = useAppShell()
  // Turns off the panel's scroll fade on devices whose main pointer is coarse, such as a finger.
  const isTouched = useMediaQuery('(pointer: coarse)')
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- every navigation closes the sheet
  useEffect(() => setOpenMobile(false), [pathname, query, setOpenMobile])

  // Must come after the hooks, because their order may not change between renders. The effect also
  // keeps running in wide windows, so a navigation there resets the open state before the window
  // becomes narrow again.
  if (!isCompact) return null
  return (
    <Sheet open={openMobile} isChanged={false} onOpenChange={setOpenMobile}>
      <SheetContent
        side="left"
        showCloseButton={false}
        data-slot="compact-nav-sheet"
        className="h-full w-auto max-w-[calc(100vw-3rem)] flex-row gap-0 bg-app-shell pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)] pl-[env(safe-area-inset-left)]"
      >
        <SheetHeader className="sr-only">
          <SheetTitle>{t(($) => $.rail.label)}</SheetTitle>
          <SheetDescription>{t(($) => $.rail.sheet_description)}</SheetDescription>
        </SheetHeader>
        <AppRail />
        {shell?.hasPanel && shell.space && (
          <div className="my-2 mr-2 flex w-65 min-w-0 flex-col overflow-hidden rounded-page border border-surface-border bg-sidebar">
            <PanelScrollFadeContext value={!isTouched}>
              <PanelContent space={shell.space} />
            </PanelScrollFadeContext>
          </div>
        )}
      </SheetContent>
    </Sheet>
  )
}
