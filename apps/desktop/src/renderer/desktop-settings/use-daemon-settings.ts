import type { DaemonPrefs } from '@quorvel/core/desktop/bridge.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { useDaemonStatus } from '@quorvel/views/platform/local-daemon-status.ts'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'

const ignore = () => {}

/** The state and settings of the local daemon. `t` must look up texts of the "settings" namespace. */
export function useDaemonSettings(t: Lookup) {
  const status = useDaemonStatus()
  const [prefs, setPrefs] = useState<DaemonPrefs>({ autoStart: true, autoStop: false })
  /** Undefined until the main process has responded. */
  const [hasTool, setHasTool] = useState<boolean>()
  const [isSaving, setSaving] = useState(false)

  useEffect(() => {
    const { daemonAPI } = window
    daemonAPI?.getPrefs().then(setPrefs, ignore)
    daemonAPI?.isCliInstalled().then(setHasTool, ignore)
  }, [])

  /** The switches change only after the setting was saved. */
  const change = async (wish: Partial<DaemonPrefs>) => {
    setSaving(true)
    try {
      const saved = await window.daemonAPI?.setPrefs(wish)
      if (saved) setPrefs(saved)
      toast.success(
        t(($) => $.desktop.daemon.settings_saved),
        { id: 'settings-auto-save' },
      )
    } catch (error) {
      toast.error((error instanceof Error && error.message) || t(($) => $.desktop.daemon.settings_save_failed))
    } finally {
      setSaving(false)
    }
  }
  return { status, prefs, hasTool, isSaving, change }
}
