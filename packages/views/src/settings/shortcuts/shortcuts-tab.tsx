import { useT } from '@quorvel/core/lib/use-t.ts'
import { SHORTCUT_ACTIONS, type ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { resolveShortcut, useShortcutStore } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { RotateCcw } from 'lucide-react'
import { useState, type KeyboardEvent } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { FixedShortcutRow } from './fixed-shortcut-row.tsx'
import { recordKey, type ShortcutRecording } from './recorder.ts'
import { ShortcutRow } from './shortcut-row.tsx'

const CATEGORIES = ['general', 'issue', 'navigation'] as const

const primary = (key: string) => createShortcutChord(key, { primary: true })
/** Shortcuts of the window and of dialogs, which can't be changed. */
const FIXED_SHORTCUTS = [
  ['open_settings', primary(',')],
  ['close_tab', primary('W')],
  ['select_tab_1_to_8', primary('1–8')],
  ['select_last_tab', primary('9')],
  ['zoom_in', primary('Plus')],
  ['zoom_out', primary('Minus')],
  ['reset_zoom', primary('0')],
  ['close_dialog', createShortcutChord('Escape')],
] as const

/** Settings tab for the keyboard shortcuts of this device. */
export default function KeyboardShortcutsTab() {
  const { t } = useT('settings')
  const { overrides, setShortcut, resetShortcut, resetAll } = useShortcutStore()
  const [search, setSearch] = useState('')
  const [recording, setRecording] = useState<ShortcutRecording>()
  const [isAsked, setAsked] = useState(false)

  const query = search.trim().toLocaleLowerCase()
  const found = SHORTCUT_ACTIONS.filter(({ id }) =>
    `${t(($) => $.shortcuts.actions[id].label)} ${t(($) => $.shortcuts.actions[id].description)}`
      .toLocaleLowerCase()
      .includes(query),
  )

  const capture = (event: KeyboardEvent) => {
    if (!recording) return
    event.preventDefault()
    event.stopPropagation()
    if (event.repeat || isImeComposing(event.nativeEvent)) return
    const step = recordKey(recording, event.nativeEvent)
    if ('store' in step) setShortcut(recording.action, step.store)
    setRecording('store' in step ? undefined : step.next)
  }
  const clearError = () => setRecording((held) => held && { ...held, error: undefined })

  const row = (id: ShortcutActionId) => (
    <ShortcutRow
      key={id}
      id={id}
      chord={resolveShortcut(overrides, id)}
      isCustomized={Object.hasOwn(overrides, id)}
      recording={recording?.action === id ? recording : undefined}
      onRecord={() => setRecording({ action: id })}
      onCancel={() => setRecording((held) => (held?.action === id ? undefined : held))}
      onKeyDown={capture}
      onDisable={() => {
        setShortcut(id, null)
        clearError()
      }}
      onReset={() => {
        resetShortcut(id)
        clearError()
      }}
    />
  )

  return (
    <SettingsTab title={t(($) => $.shortcuts.title)} description={t(($) => $.shortcuts.description)} scope="device">
      <div className="mt-4 flex items-center gap-2">
        <SearchField
          label={t(($) => $.shortcuts.search_placeholder)}
          value={search}
          onValueChange={setSearch}
          className="h-(--button-height-sm) flex-1"
        />
        <Button
          variant="outline"
          size="sm"
          disabled={Object.keys(overrides).length === 0}
          onClick={() => setAsked(true)}
        >
          <RotateCcw size={14} />
          {t(($) => $.shortcuts.reset_all)}
        </Button>
      </div>

      {CATEGORIES.map((category) => {
        const actions = found.filter((action) => action.category === category)
        if (actions.length === 0) return null
        return (
          <SettingsSection
            key={category}
            title={t(($) => $.shortcuts.categories[category])}
            description={category === 'issue' ? t(($) => $.shortcuts.issue_scope) : undefined}
          >
            <SettingsCard>{actions.map(({ id }) => row(id))}</SettingsCard>
          </SettingsSection>
        )
      })}
      {found.length === 0 && (
        <p className="mt-7 rounded-card border border-dashed border-input px-4 py-6 text-center text-muted-foreground">
          {t(($) => $.shortcuts.no_results)}
        </p>
      )}

      <SettingsSection title={t(($) => $.shortcuts.fixed.title)} description={t(($) => $.shortcuts.fixed.description)}>
        <SettingsCard>
          {FIXED_SHORTCUTS.map(([key, chord]) => (
            <FixedShortcutRow key={key} label={t(($) => $.shortcuts.fixed[key])} chord={chord} />
          ))}
        </SettingsCard>
      </SettingsSection>

      <Confirm
        open={isAsked}
        onOpenChange={setAsked}
        title={t(($) => $.shortcuts.reset_confirm.title)}
        description={t(($) => $.shortcuts.reset_confirm.description)}
        cancelLabel={t(($) => $.shortcuts.reset_confirm.cancel)}
        confirmLabel={t(($) => $.shortcuts.reset_confirm.confirm)}
        destructive
        onConfirm={() => {
          resetAll()
          setRecording(undefined)
        }}
      />
    </SettingsTab>
  )
}
