/*
 * Reads the preference for automatic updates once on mount and saves changes to it through
 * `window.updater`. The busy flag starts as true and covers both reading and saving, so a switch
 * disabled by it can't be used before the first read has ended, and a late read can't overwrite a
 * choice.
 */
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'

/** The setting for automatic update checks. `t` must look up texts of the "settings" namespace. */
export function useAutomaticUpdates(t: Lookup) {
  const [isOn, setOn] = useState(true)
  const [isBusy, setBusy] = useState(true)

  useEffect(() => {
    let isClosed = false
    const read = async () => {
      try {
        const preferences = await window.updater?.getPreferences()
        if (!isClosed && preferences) setOn(preferences.automaticUpdates)
      } catch {
        // Keep the default, which is on.
      } finally {
        if (!isClosed) setBusy(false)
      }
    }
    void read()
    return () => {
      isClosed = true
    }
  }, [])

  const change = async (wish: boolean) => {
    setBusy(true)
    try {
      const saved = await window.updater?.setAutomaticUpdates(wish)
      // Uses the saved value and not the wish, so after an error the switch stays where it was.
      if (saved) setOn(saved.automaticUpdates)
      toast.success(
        t(($) => $.auto_save.toast_saved),
        { id: 'settings-auto-save' },
      )
    } catch {
      toast.error(t(($) => $.desktop.updates.automatic_updates_save_failed))
    } finally {
      setBusy(false)
    }
  }
  return { isOn, isBusy, change }
}
