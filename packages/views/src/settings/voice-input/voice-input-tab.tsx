/*
 * Builds the dictation tab from rows that read the voice settings store and write each change
 * straight back, without a save step. While dictation is off, just the switch and the recordings
 * remain. Links find a setting by its anchor, so a visible section takes over the anchors of
 * hidden settings. The picked model decides whether the language row is shown.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { VOICE_LANGUAGES } from '@quorvel/core/voice/dictation-languages.ts'
import { MOST_WORDS, useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useOptionalNavigation } from '../../navigation/navigation-context.tsx'
import { VoiceModelRows } from '../../voice/voice-model-rows.tsx'
import { pickVoiceModel, useVoiceModels } from '../../voice/voice-runtime.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { settingsHref } from '../navigation/settings-address.ts'
import { MicrophoneRows } from './microphone-rows.tsx'
import { VocabularyEditor } from './vocabulary-editor.tsx'
import { VoiceHistorySection } from './voice-history-section.tsx'

/** The anchors of the settings that are hidden while dictation is off. */
const ANCHORS_WITH_DICTATION =
  'voice-model voice-shortcut voice-activation voice-language voice-fillers voice-vocabulary voice-device voice-test'

/** The dictation settings of this device. */
export default function VoiceInputTab() {
  const { t } = useT('settings')
  const { enabled, modelId, removeFillers, update } = useVoiceSettingsStore()
  // The language row is hidden only when a model is picked and its `languageHint` is false. While
  // there is no model, for example before the list has arrived, the row stays visible.
  const model = pickVoiceModel(useVoiceModels(), modelId)
  // Some models detect the language themselves.
  const hasLanguage = !model || model.languageHint
  // These labels are used twice, for the row and as the accessible name of the control inside it,
  // so both stay the same.
  const enabledLabel = t(($) => $.voice_input.enabled.title)
  const fillersLabel = t(($) => $.voice_input.fillers.title)
  const vocabularyLabel = t(($) => $.voice_input.vocabulary.title)
  // An anchor value can hold several names, separated by spaces. With dictation off, the first
  // section carries the names in ANCHORS_WITH_DICTATION; with it on, the recognition section adds
  // `voice-language` if that row is hidden. Each name may occur only once in the page, so the
  // conditions here must stay the exact opposite of those that render the rows. A new row that is
  // hidden with dictation needs its anchor in that constant too.
  return (
    <SettingsTab
      title={t(($) => $.page.tabs.voice_input)}
      description={t(($) => $.voice_input.description)}
      scope="device"
    >
      <SettingsSection anchor={enabled ? undefined : ANCHORS_WITH_DICTATION}>
        <SettingsCard>
          <SettingsRow anchor="voice-enabled" label={enabledLabel} description={t(($) => $.voice_input.enabled.hint)}>
            <Switch
              aria-label={enabledLabel}
              checked={enabled}
              onCheckedChange={(checked) => update({ enabled: checked })}
            />
          </SettingsRow>
        </SettingsCard>
      </SettingsSection>
      {enabled && (
        <>
          <ModelSection />
          <SettingsSection title={t(($) => $.voice_input.input_title)} anchor="voice-input">
            <SettingsCard>
              <ShortcutRow />
              <ActivationRow />
            </SettingsCard>
          </SettingsSection>
          <SettingsSection
            title={t(($) => $.voice_input.recognition_title)}
            anchor={hasLanguage ? 'voice-recognition' : 'voice-recognition voice-language'}
          >
            <SettingsCard>
              {hasLanguage && <LanguageRow />}
              <SettingsRow
                anchor="voice-fillers"
                label={fillersLabel}
                description={t(($) => $.voice_input.fillers.hint)}
              >
                <Switch
                  aria-label={fillersLabel}
                  checked={removeFillers}
                  onCheckedChange={(checked) => update({ removeFillers: checked })}
                />
              </SettingsRow>
              <SettingsRow
                anchor="voice-vocabulary"
                label={vocabularyLabel}
                description={t(($) => $.voice_input.vocabulary.hint, { max: MOST_WORDS })}
                size="text"
                align="start"
              >
                <VocabularyEditor label={vocabularyLabel} />
              </SettingsRow>
            </SettingsCard>
          </SettingsSection>
          <SettingsSection title={t(($) => $.voice_input.microphone_title)} anchor="voice-microphone">
            <SettingsCard>
              <MicrophoneRows />
            </SettingsCard>
          </SettingsSection>
        </>
      )}
      <VoiceHistorySection />
    </SettingsTab>
  )
}

/**
 * Keeps the section in place whether or not there are models to show, because it holds the
 * `voice-model` anchor. The rows appear only once a snapshot says that the engine is available.
 */
function ModelSection() {
  const { t } = useT('settings')
  const snapshot = useVoiceModels()
  // Compared with `false` on purpose: without a snapshot the answer isn't known yet, and the
  // normal hint is shown instead of the message that the engine is unavailable.
  const isUnavailable = snapshot?.engineAvailable === false
  return (
    <SettingsSection
      title={t(($) => $.voice_input.model_title)}
      description={isUnavailable ? t(($) => $.voice_input.engine_unavailable) : t(($) => $.voice_input.model_hint)}
      anchor="voice-model"
    >
      {snapshot?.engineAvailable && (
        <SettingsCard>
          <VoiceModelRows manage />
        </SettingsCard>
      )}
    </SettingsSection>
  )
}

/**
 * Shows the current shortcut without editing it. The button leads to the shortcuts tab, where it
 * can be changed.
 */
function ShortcutRow() {
  const { t } = useT('settings')
  const shortcut = useShortcut('voiceInput')
  const navigation = useOptionalNavigation()
  // With navigation, the link is built from the current path and search parameters. Without it,
  // the relative address `?tab=shortcuts` keeps the path and replaces the whole query.
  const href = navigation ? settingsHref(navigation.pathname, navigation.searchParams, 'shortcuts') : '?tab=shortcuts'
  return (
    <SettingsRow
      anchor="voice-shortcut"
      label={t(($) => $.voice_input.shortcut.title)}
      description={t(($) => $.voice_input.shortcut.hint)}
    >
      <span className="flex items-center gap-3">
        {shortcut ? (
          <ShortcutKeycaps shortcut={shortcut} size="md" layout="split" />
        ) : (
          <span className="text-label text-muted-foreground">{t(($) => $.voice_input.shortcut.unassigned)}</span>
        )}
        <Button variant="outline" size="sm" render={<AppLink href={href} />}>
          {t(($) => $.voice_input.shortcut.change)}
        </Button>
      </span>
    </SettingsRow>
  )
}

/**
 * Lets the user choose how dictation is activated. Each key is the stored value and also the name
 * of its texts, so a new mode needs a label under `activation` and a hint under
 * `activation.hints`. The description shows the hint of the current choice and changes with it.
 */
function ActivationRow() {
  const { t } = useT('settings')
  const { activation, update } = useVoiceSettingsStore()
  const label = t(($) => $.voice_input.activation.title)
  return (
    <SettingsRow
      anchor="voice-activation"
      label={label}
      description={t(($) => $.voice_input.activation.hints[activation])}
      size="select-wide"
    >
      <SegmentedToggle
        label={label}
        value={activation}
        options={(['auto', 'toggle', 'hold'] as const).map((key) => [key, t(($) => $.voice_input.activation[key])])}
        onChange={(next) => update({ activation: next })}
      />
    </SettingsRow>
  )
}

/** Selects the spoken language. */
function LanguageRow() {
  const { t } = useT('settings')
  // The stored language is left as it is when this row is hidden, so the earlier choice is back
  // when the row returns.
  const { language, update } = useVoiceSettingsStore()
  // Gives language names in the user's locale: `de` becomes "German" in English. The value `auto`
  // has to be handled before `of` is called, because it isn't a valid language code and `of` would
  // throw a RangeError. The code itself is the fallback for a missing name.
  const names = new Intl.DisplayNames(useLocale(), { type: 'language' })
  const label = t(($) => $.voice_input.language.title)
  return (
    <SettingsRow
      anchor="voice-language"
      label={label}
      description={t(($) => $.voice_input.language.hint)}
      size="select"
    >
      <SettingsSelect
        label={label}
        items={VOICE_LANGUAGES.map((value) => ({
          value,
          label: value === 'auto' ? t(($) => $.voice_input.language.auto) : (names.of(value) ?? value),
        }))}
        value={language}
        onChange={(next) => update({ language: next })}
      />
    </SettingsRow>
  )
}
