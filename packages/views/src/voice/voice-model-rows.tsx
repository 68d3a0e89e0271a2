/*
 * Lists the speech models with their download state and the actions that fit it. VoiceModelRows
 * reads the model snapshot and the settings, works out which model is in use and which to
 * recommend, and gives each ModelRow the result. The rows keep no state: their buttons call the
 * local voice API or update the settings, and what they show comes from the snapshot and the
 * settings store.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { VoiceModelState } from '@quorvel/core/desktop/bridge.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Progress } from '@quorvel/ui/components/progress.tsx'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { Trash2 } from 'lucide-react'
import { localVoiceAPI } from '../platform/local-voice.ts'
import { openExternal } from '../platform/open-external.ts'
import { pickVoiceModel, useVoiceModels } from './voice-runtime.ts'

const LISTED_LANGUAGES = 5

/** The first model that supports the interface language. */
export function recommendedModel(models: readonly VoiceModelState[], locale: string): string | undefined {
  // Models are matched by language alone, so 'pt-BR' is looked up as 'pt'.
  const language = locale.split('-')[0]!.toLowerCase()
  // The order of `models` matters: the first match wins, and the first model stands in when none
  // matches. The result is undefined only for an empty list.
  return (models.find(({ languages }) => languages.includes(language)) ?? models[0])?.id
}

/**
 * Names the first few languages in the interface language and sums up the rest as a last item.
 * With 12 languages, five are named and `more` is 7. With five or fewer, `more` is 0 and no such
 * item is added.
 */
function useLanguageList(languages: readonly string[]): string {
  const { t } = useT('editor')
  const locale = useLocale()
  const names = new Intl.DisplayNames(locale, { type: 'language' })
  // `of` throws a RangeError for a malformed code, so `languages` must hold valid language codes.
  const listed = languages.slice(0, LISTED_LANGUAGES).map((code) => names.of(code) ?? code)
  const more = languages.length - listed.length
  // ListFormat puts in the separators and the final "and" that the locale uses, so the parts must
  // not be joined by hand.
  return new Intl.ListFormat(locale).format([
    ...listed,
    ...(more > 0 ? [t(($) => $.voice.models.more_languages, { more })] : []),
  ])
}

interface ModelRowProps {
  model: VoiceModelState
  recommended: boolean
  /** Whether dictation uses this model. */
  active: boolean
  /**
   * Without it, a row whose model is ready has no buttons.
   */
  manage: boolean
  onDownload: (id: string) => void
}

function ModelRow({ model, recommended, active, manage, onDownload }: ModelRowProps) {
  const { t } = useT('editor')
  const { id, name, author, licenseUrl, highlight, sizeBytes, receivedBytes, status, error } = model
  const languages = useLanguageList(model.languages)
  const update = useVoiceSettingsStore((settings) => settings.update)
  // Rounds down, so 999 of 1000 bytes give 99 and 100 appears only when all bytes have arrived.
  // The check for a size of 0 avoids NaN from dividing zero by zero.
  const percent = sizeBytes > 0 ? Math.floor((receivedBytes * 100) / sizeBytes) : 0
  // An error counts only while the model is absent, so the message disappears as soon as a new
  // download is under way. It also turns the download button into a retry button.
  const hasFailed = status === 'absent' && error !== undefined
  return (
    <li className="flex items-center gap-4 px-4 py-3">
      <div className="flex min-w-0 flex-1 flex-col gap-0.5 text-caption text-muted-foreground">
        <span className="flex flex-wrap items-center gap-1.5 text-label text-foreground">
          {name}
          {active && <Badge variant="success">{t(($) => $.voice.models.in_use)}</Badge>}
          {recommended && !active && <Badge variant="brand">{t(($) => $.voice.models.recommended)}</Badge>}
          {highlight && (
            <Badge variant="secondary">
              {highlight === 'accurate' ? t(($) => $.voice.models.most_accurate) : t(($) => $.voice.models.fastest)}
            </Badge>
          )}
        </span>
        <span>
          {languages} · <span className="whitespace-nowrap">{formatBytes(sizeBytes)}</span>
        </span>
        <span>
          {t(($) => $.voice.models.by, { author })} ·{' '}
          <Button variant="link" size="xs" className="h-auto font-normal" onClick={() => openExternal(licenseUrl)}>
            {t(($) => $.voice.models.license)}
          </Button>
        </span>
        {status === 'downloading' && (
          <Progress value={percent} aria-label={t(($) => $.voice.models.downloading, { percent })} className="mt-1" />
        )}
        {hasFailed && (
          <span role="alert" className="text-destructive">
            {t(($) => $.voice.models.failed)}
          </span>
        )}
      </div>
      <div className="flex flex-none items-center gap-1.5">
        {status === 'absent' && (
          <Button
            variant="outline"
            size="sm"
            onClick={() => {
              // Runs before the request, so the caller knows of the download before any progress
              // can arrive. It is called on a retry too, and even when localVoiceAPI() returns
              // nothing and no download starts.
              onDownload(id)
              void localVoiceAPI()?.downloadModel(id)
            }}
          >
            {hasFailed ? t(($) => $.voice.models.retry) : t(($) => $.voice.models.download)}
          </Button>
        )}
        {status === 'downloading' && (
          <>
            <span aria-hidden className="text-caption text-muted-foreground tabular-nums">
              {percent}%
            </span>
            <Button variant="ghost" size="sm" onClick={() => void localVoiceAPI()?.cancelDownload(id)}>
              {t(($) => $.voice.models.cancel)}
            </Button>
          </>
        )}
        {status === 'ready' && manage && (
          <>
            {!active && (
              <Button variant="outline" size="sm" onClick={() => update({ modelId: id })}>
                {t(($) => $.voice.models.use)}
              </Button>
            )}
            <IconButton
              label={t(($) => $.voice.models.delete, { name })}
              onClick={() => void localVoiceAPI()?.deleteModel(id)}
            >
              <Trash2 size={16} />
            </IconButton>
          </>
        )}
      </div>
    </li>
  )
}

interface VoiceModelRowsProps {
  /** Also offers to choose and delete installed models. */
  manage?: boolean
  /** Called right before a download starts. */
  onDownload?: (id: string) => void
}

/**
 * Stands in for a missing `onDownload`, so that ModelRow can call it without a check.
 */
const ignore = () => {}

/** Lists the speech models. Renders nothing until they are known. */
export function VoiceModelRows({ manage = false, onDownload = ignore }: VoiceModelRowsProps) {
  // All hooks come before the return for a missing snapshot, so their order stays the same once
  // the models arrive.
  const snapshot = useVoiceModels()
  const locale = useLocale()
  const modelId = useVoiceSettingsStore((settings) => settings.modelId)
  if (!snapshot) return null
  const { models } = snapshot
  // The badge follows the model that pickVoiceModel returns for the stored choice, not the stored
  // id itself. If it returns none, no row is marked as active.
  const inUse = pickVoiceModel(snapshot, modelId)?.id
  // Worked out once from the whole list, because a row can't tell whether an earlier model already
  // matches.
  const recommended = recommendedModel(models, locale)
  return (
    <ul className="divided">
      {models.map((model) => (
        <ModelRow
          key={model.id}
          model={model}
          recommended={model.id === recommended}
          active={model.id === inUse}
          manage={manage}
          onDownload={onDownload}
        />
      ))}
    </ul>
  )
}
