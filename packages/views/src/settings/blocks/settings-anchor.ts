/** Marks the place inside a settings tab that search and links land on. Unique within what the tab shows at one time. */
export const SETTINGS_ANCHOR_ATTR = 'data-settings-anchor'
