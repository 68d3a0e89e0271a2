import { createContext } from 'react'

/** Places in the settings page's header that the tab on show may fill. */
export interface SettingsHeader {
  /** After the page's name, for the trail to a detail view. */
  trail?: HTMLElement | null
  /** Beside the title, for the scope badge. */
  meta?: HTMLElement | null
  /** At the end, for the tab's buttons. */
  actions?: HTMLElement | null
  onDetailChange?: (isDetail: boolean) => void
}

/** Null outside the settings page, where a tab draws its own header. */
export const SettingsHeaderContext = createContext<SettingsHeader | null>(null)
