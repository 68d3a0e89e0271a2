/*
 * Keeps one visibility flag for the development toolbar and shares it between a preference file, a
 * checkbox in the View menu and the pages. The flag is loaded at installation; each click then
 * updates it, saves it and broadcasts it.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { Menu, MenuItem } from 'electron'
import { answerAtOnce, broadcast } from './page-door.ts'
import { replaceFile } from './replace-file.ts'

export const DEV_TOOLBAR_MENU_LABEL = 'Show Dev Toolbar'

export const devToolbarPreferencesPath = (userDataPath: string): string => join(userDataPath, 'dev-toolbar.json')

/** Reads whether the development toolbar is visible. It is by default. */
export function loadDevToolbarVisible(path: string): boolean {
  try {
    const { visible } = recordOf(JSON.parse(readFileSync(path, 'utf8')))
    // Only a real boolean counts, so `"false"` as a string still means visible.
    return typeof visible === 'boolean' ? visible : true
  } catch {
    return true
  }
}

export function saveDevToolbarVisible(path: string, visible: boolean): void {
  try {
    // The folder may not exist yet at the first save.
    mkdirSync(dirname(path), { recursive: true })
    replaceFile(path, JSON.stringify({ visible }, null, 2))
  } catch (error) {
    // The toggle still works for this session if saving fails.
    console.warn('[dev-toolbar] could not save the toolbar preference', error)
  }
}

/** Adds a View menu item that toggles the development toolbar, and tells pages whether to show it. */
export function installDevToolbarToggle(options: { enabled: boolean; preferencesPath: string }): void {
  let visible = options.enabled && loadDevToolbarVisible(options.preferencesPath)
  // Registered before the check below, so pages get an answer, false, even where the toolbar is
  // disabled. The function reads the variable anew, so later clicks count.
  answerAtOnce('app:dev-toolbar-visible', () => visible)
  if (!options.enabled) return

  const menu = Menu.getApplicationMenu()
  const view = menu?.items.find((item) => item.role?.toLowerCase() === 'viewmenu')?.submenu
  if (!menu || !view) return
  view.append(new MenuItem({ type: 'separator' }))
  view.append(
    new MenuItem({
      type: 'checkbox',
      label: DEV_TOOLBAR_MENU_LABEL,
      checked: visible,
      click: (item) => {
        // Electron has already flipped `checked` when it calls this.
        visible = item.checked
        saveDevToolbarVisible(options.preferencesPath, visible)
        broadcast('app:dev-toolbar', visible)
      },
    }),
  )
  Menu.setApplicationMenu(menu)
}
