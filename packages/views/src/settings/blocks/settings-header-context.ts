import { createContext } from 'react'

/** Elements in the header of the settings page. The current tab renders into them through portals. */
export interface SettingsHeader {
  /** For the breadcrumb of a detail view, after the page's name. */
  trail?: HTMLElement | null
  /** For the scope badge, next to the title. */
  meta?: HTMLElement | null
  /** For the tab's buttons, at the end of the header. */
  actions?: HTMLElement | null
  onDetailChange?: (isDetail: boolean) => void
}

/** Null outside the settings page. The tab then renders its own header. */
export const SettingsHeaderContext = createContext<SettingsHeader | null>(null)
