import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { updateWorkspace } from '@quorvel/core/workspace/update-workspace.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { useReportedChange } from '../platform/use-reported-change.ts'

export type SourceControlSwitch =
  | 'github_enabled'
  | 'github_pr_sidebar_enabled'
  | 'github_auto_link_prs_enabled'
  | 'co_authored_by_enabled'

export interface SettingSwitch {
  /** The switch that is being saved. */
  saving: SourceControlSwitch | undefined
  /** Changes a switch. Does nothing while another one is being saved. */
  write: (name: SourceControlSwitch, isOn: boolean) => void
}

/** Saves the switches of source control, one at a time. */
export function useSettingSwitch({ id }: Workspace): SettingSwitch {
  const { t } = useT('settings')
  const cache = useQueryClient()
  const report = useReportedChange()
  const [saving, setSaving] = useState<SourceControlSwitch>()
  // A ref, because two clicks can happen before the next render.
  const isBusy = useRef(false)
  const write = async (name: SourceControlSwitch, isOn: boolean) => {
    if (isBusy.current) return
    isBusy.current = true
    setSaving(name)
    await report(
      () => updateWorkspace(cache, id, (held) => ({ settings: { ...held?.settings, [name]: isOn } })),
      t(($) => $.github.toast_failed),
    )
    isBusy.current = false
    setSaving(undefined)
  }
  return { saving, write: (name, isOn) => void write(name, isOn) }
}
