import { notificationPreferenceValue, PREFERENCE_KEYS, type PreferenceMap } from './preference-table.ts'

/** The keys that differ between the two maps. A removed key is sent with its default. */
export const deriveNotificationPreferencePatch = (previous: PreferenceMap, next: PreferenceMap): PreferenceMap =>
  Object.fromEntries(
    PREFERENCE_KEYS.map((key) => [key, notificationPreferenceValue(next, key)] as const).filter(
      ([key, value]) => value !== notificationPreferenceValue(previous, key),
    ),
  )

/** Reverts a failed patch, except for keys that a later change has set to another value. */
export const rollbackNotificationPreferencePatch = (
  current: PreferenceMap,
  patch: PreferenceMap,
  previous: PreferenceMap,
): PreferenceMap => {
  const undone = Object.entries(patch).filter(([key, value]) => notificationPreferenceValue(current, key) === value)
  return { ...current, ...Object.fromEntries(undone.map(([key]) => [key, notificationPreferenceValue(previous, key)])) }
}
