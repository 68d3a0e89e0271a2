import type { MenuItemConstructorOptions } from 'electron'
import { note } from './records.ts'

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
    Object.assign(this, options)
    if (submenu) this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : (submenu as unknown as Menu)
    this.click = (...values) => {
      if (this.type === 'checkbox') this.checked = !this.checked
      ;(click as ((...all: unknown[]) => void) | undefined)?.(this, ...values)
    }
  }
}

let applicationMenu: Menu | null = null

export class Menu {
  readonly items: MenuItem[] = []

  append(item: MenuItem): void {
    this.items.push(item)
  }
  insert(at: number, item: MenuItem): void {
    this.items.splice(at, 0, item)
  }
  getMenuItemById(id: string): MenuItem | null {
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
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item))
    return menu
  }
  static getApplicationMenu = (): Menu | null => applicationMenu
  static setApplicationMenu(menu: Menu | null): void {
    applicationMenu = menu
  }
}
