import { create } from 'zustand'

/** The path of the page that is currently rendered. While a page loads, this differs from the active tab's URL. */
export const useRenderedRouteStore = create(() => ({ pathname: '' }))
