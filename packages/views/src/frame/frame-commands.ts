import { useSearchStore } from '../search/search-store.ts'

export const openCommandPalette = (): void => useSearchStore.getState().setOpen(true)
export const closeCommandPalette = (): void => useSearchStore.getState().setOpen(false)
export const toggleCommandPalette = (): void => useSearchStore.getState().toggle()
