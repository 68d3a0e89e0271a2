/*
 * Shows how long dictation recordings are kept, the recordings themselves, and a button that
 * deletes them all after a confirmation. The section doesn't edit its own copy of the entries. It
 * calls the history API, and a change notice from there makes `useHistory` read the whole list
 * again.
 */
import type { VoiceAPI, VoiceHistoryEntry } from '@quorvel/core/desktop/bridge.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  useVoiceSettingsStore,
  VOICE_HISTORY_RETENTIONS,
  voiceHistoryDays,
} from '@quorvel/core/voice/voice-settings.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useEffect, useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import { localVoiceAPI } from '../../platform/local-voice.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'
import { HistoryList } from './history-list.tsx'

export type VoiceHistory = VoiceAPI['history']

/** Returns the saved recordings, newest first. Undefined until the main process has responded. */
function useHistory(history: VoiceHistory): VoiceHistoryEntry[] | undefined {
  // Undefined is kept apart from an empty list, so that the text for an empty history doesn't
  // flash up while the first read is running.
  const [entries, setEntries] = useState<VoiceHistoryEntry[]>()
  useEffect(() => {
    // A read can settle after the component is gone or after `history` has been replaced. This
    // flag drops such late results.
    let isOver = false
    const read = () => {
      // A failed read keeps the entries that are already shown. If the first read fails, the state
      // becomes an empty list, so the section doesn't stay in its loading state.
      history.list().then(
        (list) => !isOver && setEntries(list),
        () => !isOver && setEntries((held) => held ?? []),
      )
    }
    read()
    const unsubscribe = history.onChanged(read)
    return () => {
      isOver = true
      unsubscribe()
    }
  }, [history])
  return entries
}

/** Lists the dictation recordings that are saved on this computer. */
export function VoiceHistorySection() {
  const history = localVoiceAPI()?.history
  // The hooks that need the API are in a component of their own, because hooks can't be called
  // conditionally here.
  return history ? <HistorySection history={history} /> : null
}

function HistorySection({ history }: { history: VoiceHistory }) {
  const { t } = useT('settings')
  const { keepHistory, update } = useVoiceSettingsStore()
  const entries = useHistory(history)
  const [isAsking, setAsking] = useState(false)
  // False while loading as well as for an empty list. The text for an empty history therefore
  // checks for a length of 0 itself. The check against undefined also narrows the type for
  // `HistoryList`.
  const hasEntries = entries !== undefined && entries.length > 0
  const label = t(($) => $.voice_input.history.keep.title)
  return (
    <SettingsSection
      title={t(($) => $.voice_input.history.title)}
      description={t(($) => $.voice_input.history.description)}
      anchor="voice-history"
      action={
        hasEntries && (
          <Button variant="outline" size="sm" onClick={() => setAsking(true)}>
            {t(($) => $.voice_input.history.clear)}
          </Button>
        )
      }
    >
      <SettingsCard>
        <SettingsRow
          anchor="voice-history-keep"
          label={label}
          description={t(($) => $.voice_input.history.keep.hint)}
          size="select"
        >
          <SettingsSelect
            label={label}
            items={VOICE_HISTORY_RETENTIONS.map((value) => ({
              value,
              label: t(($) => $.voice_input.history.keep.options[value]),
            }))}
            value={keepHistory}
            onChange={(next) => {
              // The choice goes to two places: the store keeps the option for the select, and the
              // history API gets it as days. Choosing "7 days", for example, sends 7.
              update({ keepHistory: next })
              void history.setRetention(voiceHistoryDays(next))
            }}
          />
        </SettingsRow>
      </SettingsCard>
      {hasEntries && <HistoryList history={history} entries={entries} />}
      {entries?.length === 0 && (
        <p className="mt-3 text-label font-normal text-muted-foreground">
          {keepHistory === 'off' ? t(($) => $.voice_input.history.off) : t(($) => $.voice_input.history.empty)}
        </p>
      )}
      <Confirm
        open={isAsking}
        onOpenChange={setAsking}
        title={t(($) => $.voice_input.history.clear_dialog.title)}
        description={t(($) => $.voice_input.history.clear_dialog.description)}
        cancelLabel={t(($) => $.voice_input.history.clear_dialog.cancel)}
        confirmLabel={t(($) => $.voice_input.history.clear)}
        destructive
        onConfirm={() => void history.clear()}
      />
    </SettingsSection>
  )
}
