import { omit } from '../../lib/omit.ts'
import { ownValue } from '../../lib/own-value.ts'
import { createDeviceStore } from '../../platform/device-store.ts'
import type { StoredOptionValue } from '../themes/theme-options.ts'
import { DEFAULT_APPEARANCE, sanitizeAppearance, type AppearancePreferences } from './appearance-preferences.ts'

export interface AppearanceState extends AppearancePreferences {
  set: (fields: Partial<AppearancePreferences>) => void
  setThemeOption: (themeId: string, optionId: string, value: StoredOptionValue) => void
  reset: () => void
}

export const selectAppearance = (state: AppearanceState): AppearancePreferences =>
  omit(state, ['set', 'setThemeOption', 'reset'])

/** The appearance settings of this device, shared by all its windows. */
export const useAppearanceStore = createDeviceStore<AppearanceState, AppearancePreferences>(
  (set) => ({
    ...DEFAULT_APPEARANCE,
    set: (fields) => set(fields),
    setThemeOption: (themeId, optionId, value) =>
      set((state) => ({
        themeOptions: {
          ...state.themeOptions,
          [themeId]: { ...ownValue(state.themeOptions, themeId), [optionId]: value },
        },
      })),
    reset: () => set(DEFAULT_APPEARANCE),
  }),
  {
    name: 'quorvel_appearance',
    partialize: selectAppearance,
    merge: (stored, current) => ({ ...current, ...sanitizeAppearance(stored) }),
  },
)
