/**
 * Marks an element in a settings tab as the target of links and search results. Each name must be unique among the rendered elements. An
 * element that takes the place of hidden ones has their names, too, separated by spaces.
 */
export const SETTINGS_ANCHOR_ATTR = 'data-settings-anchor'
