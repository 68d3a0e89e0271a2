/*
 * Lists the offered themes and delivers their packages and screenshots. The list and the lookup by
 * id share one source, so with themes switched off in the store the list is empty and each id is
 * answered as gone.
 */
import { gone } from '../engine/refusal.ts'
import { signedIn } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { drawScreenshot } from '../themes/draw-screenshot.ts'
import { listTheme, offeredThemes, packTheme } from '../themes/offered-themes.ts'

const offered = ({ offersThemes }: Store) => (offersThemes ? offeredThemes : [])
const themeNamed = (store: Store, id?: string) => offered(store).find((theme) => theme.id === id) ?? gone('theme')

export const themeStoreRoutes = [
  signedIn('GET /api/theme-store/themes', ({ store }) =>
    offered(store).map((theme) => listTheme(theme, store.raisedThemes.get(theme.id) ?? theme.version)),
  ),
  signedIn('GET /api/theme-store/themes/:themeId/package', ({ store, params }) => {
    const theme = themeNamed(store, params['themeId'])
    // A raised version wins here as in the list. Otherwise the package prefers releasedVersion,
    // which the list doesn't look at, so the two can differ: listed as 1.0, packed as 1.1.
    const version = store.raisedThemes.get(theme.id) ?? theme.releasedVersion ?? theme.version
    return new Response(new Uint8Array(packTheme(theme, version)), { headers: { 'Content-Type': 'application/zip' } })
  }),
  signedIn('GET /api/theme-store/themes/:themeId/screenshot', ({ store, params, query }) => {
    // Anything other than 'dark', including no mode, gives the light picture.
    const mode = query.get('mode') === 'dark' ? 'dark' : 'light'
    const picture = drawScreenshot(themeNamed(store, params['themeId']), mode) ?? gone('picture')
    return new Response(new Uint8Array(picture), { headers: { 'Content-Type': 'image/png' } })
  }),
]
