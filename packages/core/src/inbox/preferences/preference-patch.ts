import { notificationPreferenceValue, PREFERENCE_KEYS, type PreferenceMap } from './preference-table.ts'

/** The smallest change that turns one map into the other. A key that was removed is sent with its default. */
export const deriveNotificationPreferencePatch = (previous: PreferenceMap, next: PreferenceMap): PreferenceMap =>
  Object.fromEntries(
    PREFERENCE_KEYS.map((key) => [key, notificationPreferenceValue(next, key)] as const).filter(
      ([key, value]) => value !== notificationPreferenceValue(previous, key),
    ),
  )

/** Takes a failed patch back, except for keys that a later change has set to something else. */
export const rollbackNotificationPreferencePatch = (
  current: PreferenceMap,
  patch: PreferenceMap,
  previous: PreferenceMap,
): PreferenceMap => {
  const undone = Object.entries(patch).filter(([key, value]) => notificationPreferenceValue(current, key) === value)
  return { ...current, ...Object.fromEntries(undone.map(([key]) => [key, notificationPreferenceValue(previous, key)])) }
}
