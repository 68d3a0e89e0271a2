import type { QuickActionMenu, QuickActionSource } from '../extensions/slash/quick-action-menu.ts'

/** Creates a stable object that reads the host's latest menu, and notifies open menus when it changes. */
export function createQuickActionSource() {
  const listeners = new Set<() => void>()
  let menu: QuickActionMenu | undefined
  const source: QuickActionSource = {
    getQuickActions: () => menu?.getQuickActions() ?? [],
    getSkills: (editor) => menu?.getSkills(editor) ?? [],
    getQuickActionContent: (id) => menu?.getQuickActionContent(id) ?? '',
    subscribeQuickActions: (refresh) => {
      listeners.add(refresh)
      return () => void listeners.delete(refresh)
    },
  }
  return {
    source,
    show: (next: QuickActionMenu | undefined) => {
      menu = next
      for (const refresh of listeners) refresh()
    },
  }
}
