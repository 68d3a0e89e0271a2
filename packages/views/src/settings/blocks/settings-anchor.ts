/** Marks an element in a settings tab as the target of links and search results. The value must be unique among the rendered elements. */
export const SETTINGS_ANCHOR_ATTR = 'data-settings-anchor'
