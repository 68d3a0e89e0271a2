/*
 * Builds menus from templates as a tree of items and runs what a click on an item means. The two
 * classes call each other: an item turns its submenu into a menu, and a menu turns each template
 * entry into an item. A click performs the action of the item's role, usually on the focused
 * window, or else calls the application's function. The current application menu is a module
 * variable, created last because building it needs both classes and the role tables.
 */
import type { MenuItemConstructorOptions } from 'electron'
import { focusedWindow } from './focus.ts'
import { note } from './records.ts'

type Role = NonNullable<MenuItemConstructorOptions['role']>

/** The items that a menu gets from its role, if it has none of its own. */
const roleMenus: { [Name in Role]?: Role[] } = {
  appMenu: ['about', 'services', 'hide', 'hideOthers', 'unhide', 'quit'],
  fileMenu: [process.platform === 'darwin' ? 'close' : 'quit'],
  editMenu: ['undo', 'redo', 'cut', 'copy', 'paste', 'delete', 'selectAll'],
  viewMenu: ['reload', 'forceReload', 'toggleDevTools', 'resetZoom', 'zoomIn', 'zoomOut', 'togglefullscreen'],
  windowMenu: ['minimize', 'zoom', 'close'],
}

/** What a click on an item with this role does. The other roles have no effect here. */
const roleClicks: { [Name in Role]?: () => void } = {
  // The focused window is looked up at the time of the click. Without one, these actions do
  // nothing.
  reload: () => focusedWindow()?.reload(),
  forceReload: () => focusedWindow()?.webContents.reloadIgnoringCache(),
  toggleDevTools: () => focusedWindow()?.webContents.openDevTools(),
  close: () => focusedWindow()?.close(),
  minimize: () => focusedWindow()?.minimize(),
  togglefullscreen: () => focusedWindow()?.setFullScreen(!focusedWindow()?.isFullScreen()),
}

/** Menus are only data: tests can read and click their items, but nothing is displayed. */
export class MenuItem {
  id = ''
  label = ''
  type: NonNullable<MenuItemConstructorOptions['type']> = 'normal'
  role?: Electron.MenuItem['role']
  checked = false
  enabled = true
  visible = true
  accelerator: Electron.MenuItem['accelerator'] = null
  submenu?: Menu
  click: (...values: unknown[]) => void

  constructor({ submenu, click, ...options }: MenuItemConstructorOptions) {
    // Overwrites the defaults of the fields above. submenu and click are left out because they are
    // converted below.
    Object.assign(this, options)
    const { role } = options
    // An item's own submenu comes first. Otherwise, the role "windowMenu" gives items with the
    // roles minimize, zoom and close. Those have no entry in roleMenus, so the recursion ends
    // there.
    const items = submenu ?? (role && roleMenus[role]?.map((name) => ({ role: name })))
    if (items) this.submenu = Array.isArray(items) ? Menu.buildFromTemplate(items) : (items as unknown as Menu)
    this.click = (...values) => {
      // Toggled before the click function runs, so that the function sees the new state.
      if (this.type === 'checkbox') this.checked = !this.checked
      // A role takes precedence: the item's own click function isn't called, even if the role has
      // no action here.
      if (role) roleClicks[role]?.()
      else (click as ((...all: unknown[]) => void) | undefined)?.(this, ...values)
    }
  }
}

export class Menu {
  readonly items: MenuItem[] = []

  append(item: MenuItem): void {
    this.items.push(item)
  }
  insert(at: number, item: MenuItem): void {
    this.items.splice(at, 0, item)
  }
  getMenuItemById(id: string): MenuItem | null {
    // Searches depth first and checks an item before its submenu, so the first match in display
    // order wins if an id occurs twice.
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id)
      if (found) return found
    }
    return null
  }
  popup(options?: object): void {
    note('Menu.popup', options)
  }
  closePopup(): void {}

  static buildFromTemplate(template: (MenuItemConstructorOptions | MenuItem)[]): Menu {
    const menu = new Menu()
    // Finished items are added as they are, so the application's references to them stay valid.
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item))
    return menu
  }
  static getApplicationMenu = (): Menu | null => applicationMenu
  static setApplicationMenu(menu: Menu | null): void {
    applicationMenu = menu
  }
}

/** Like Electron, this starts with a menu that applications have to replace. */
let applicationMenu: Menu | null = Menu.buildFromTemplate([
  ...(process.platform === 'darwin' ? [{ role: 'appMenu' as const }] : []),
  { role: 'fileMenu' },
  { role: 'editMenu' },
  { role: 'viewMenu' },
  { role: 'windowMenu' },
])
