import { useT } from '@quorvel/core/lib/use-t.ts'
import { SettingsSaveState } from '../blocks/settings-save-state.tsx'
import type { AutoSaveStatus } from './auto-saver.ts'

/** Shows whether a text is being saved, was saved or couldn't be saved. */
export function AutoSaveState({ status }: { status: AutoSaveStatus }) {
  const { t } = useT('settings')
  return (
    <SettingsSaveState
      status={status}
      savingLabel={t(($) => $.auto_save.saving)}
      savedLabel={t(($) => $.auto_save.saved)}
      errorLabel={t(($) => $.auto_save.failed)}
    />
  )
}
