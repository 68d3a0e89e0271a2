import { create } from 'zustand'

/** The page that the active tab has drawn last. */
export const useRenderedRouteStore = create(() => ({ pathname: '' }))
