/*
 * Renders the body of a model chooser from a catalog and a search text that the caller owns, so
 * nothing here keeps state. The search text passes through the catalog helpers twice: once to
 * narrow the listed models, and once to derive an id the user may enter by hand. Below the rows
 * come the discovery status, the unavailable models, the custom id and the row that clears the
 * value. Every choice leaves through one callback, with an empty string meaning that the value is
 * cleared.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RuntimeModel } from '@quorvel/core/runtimes/runtime-models.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Plus, RefreshCw } from 'lucide-react'
import { PickerItem, PickerSection } from '../../../pickers/picker-item.tsx'
import { ClearRow } from './setting-picker.tsx'
import { customModelId, filterModels, groupByProvider, type ModelCatalog } from './use-model-catalog.ts'

/** A button next to the search field that requests the current list of models from the runtime. */
export function ModelRefreshButton({ catalog: { isFetching, refresh } }: { catalog: ModelCatalog }) {
  const { t } = useT('agents')
  // The button is disabled during a fetch and also when the catalog supplies no `refresh`, but the
  // icon spins only during a fetch.
  return (
    <IconButton
      label={isFetching ? t(($) => $.pickers.model_refreshing) : t(($) => $.pickers.model_refresh)}
      size="icon-xs"
      disabled={isFetching || !refresh}
      onClick={refresh}
    >
      <RefreshCw className={cn(isFetching && 'animate-spin motion-reduce:animate-none')} />
    </IconButton>
  )
}

interface ModelListProps {
  catalog: ModelCatalog
  /**
   * Serves both as the filter for the list and as the candidate for a custom id.
   */
  search: string
  /** The id of the selected model. Empty if none is selected. */
  value: string
  /** Groups the models by provider. */
  isGrouped?: boolean
  /**
   * Appears only if no discovery is running, there is no error, no model matches and no custom id
   * is offered.
   */
  emptyText: string
  clearLabel: string
  /**
   * Receives a listed id, the custom id, or an empty string from the clear row.
   */
  onChoose: (id: string) => void
}

/** A list of the runtime's models. The user can also enter the id of a model that isn't listed. */
export function ModelList({
  catalog,
  search,
  value,
  isGrouped = false,
  emptyText,
  clearLabel,
  onChoose,
}: ModelListProps) {
  const { t } = useT('agents')
  const shown = filterModels(catalog.models, search)
  // Derived from the complete model list, not from `shown`, so the helper can compare the text
  // with models that the filter has hidden.
  const custom = customModelId(catalog.models, search)
  // The ungrouped list is a single group under an empty key. The rendering below gives a heading
  // only to non-empty keys, so both cases share one loop.
  const groups = isGrouped ? groupByProvider(shown) : new Map([['', shown]])
  const rowOf = (model: RuntimeModel) => (
    <ModelRow key={model.id} model={model} selected={model.id === value} onClick={() => onChoose(model.id)} />
  )
  // The rows stay visible whatever the status is. Below them, a running discovery takes precedence
  // over an error, and an error over the empty text, so at most one of the three is shown.
  return (
    <>
      {Array.from(groups, ([provider, models]) =>
        provider ? (
          <PickerSection key={provider} label={provider}>
            {models.map(rowOf)}
          </PickerSection>
        ) : (
          models.map(rowOf)
        ),
      )}
      {catalog.isDiscovering ? (
        <p role="status" className="flex items-center gap-2 px-2 py-2 text-label font-normal text-muted-foreground">
          <Spinner />
          {t(($) => $.pickers.model_discovering)}
        </p>
      ) : catalog.error ? (
        <DiscoveryFailure error={catalog.error} />
      ) : (
        shown.length === 0 &&
        !custom && (
          <p aria-live="polite" className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
            {emptyText}
          </p>
        )
      )}
      {!catalog.isDiscovering && <UnavailableModelsNote models={catalog.unavailableModels} />}
      {custom && (
        <PickerItem
          mark={<Plus size={14} className="flex-none text-muted-foreground" />}
          tooltip={t(($) => $.pickers.model_custom_tooltip, { value: custom })}
          onClick={() => onChoose(custom)}
        >
          <span className="truncate">{t(($) => $.pickers.model_custom_use, { value: custom })}</span>
        </PickerItem>
      )}
      {value !== '' && (
        <ClearRow follows>
          <PickerItem emptyValue tooltip={t(($) => $.pickers.model_clear_title)} onClick={() => onChoose('')}>
            {clearLabel}
          </PickerItem>
        </ClearRow>
      )}
    </>
  )
}

interface ModelRowProps {
  model: RuntimeModel
  selected: boolean
  onClick: () => void
}

function ModelRow({ model: { id, label }, selected, onClick }: ModelRowProps) {
  // With the id "m-1" and the label "Model One", the row has two lines and the tooltip "Model One
  // · m-1". If the label is missing or equals the id, only the id is shown, once.
  const hasOwnLabel = label && label !== id
  return (
    <PickerItem selected={selected} truncationTooltip={hasOwnLabel ? `${label} · ${id}` : id} onClick={onClick}>
      <span className="flex min-w-0 flex-col">
        <span className="truncate">{label || id}</span>
        {hasOwnLabel && <span className="truncate font-mono text-micro font-normal text-muted-foreground">{id}</span>}
      </span>
    </PickerItem>
  )
}

function DiscoveryFailure({ error }: { error: Error }) {
  const { t } = useT('agents')
  // After trimming, a message of only whitespace is empty, and the alert then consists of just the
  // title and the hint.
  const message = useFailureText()(error).trim()
  return (
    <div role="alert" className="flex flex-col gap-0.5 px-2 py-2 text-caption text-muted-foreground">
      <p className="font-medium text-destructive">{t(($) => $.pickers.model_discovery_failed_title)}</p>
      {message && <p className="wrap-anywhere">{message}</p>}
      <p>{t(($) => $.pickers.model_discovery_failed_hint)}</p>
    </div>
  )
}

/** Returns the name of an unavailable model. Runtimes report these models in different formats. */
function nameOf(model: unknown): string | undefined {
  if (typeof model === 'string') return model
  if (!isRecord(model)) return undefined
  // The first non-empty string wins, in the order label, name, id. For example, an empty label, a
  // numeric name and the id "m-2" give "m-2". The cast is needed because the fields are unknown to
  // the type checker.
  return [model['label'], model['name'], model['id']].find((name) => typeof name === 'string' && name !== '') as
    | string
    | undefined
}

function UnavailableModelsNote({ models }: { models: readonly unknown[] }) {
  const { t } = useT('agents')
  // An entry without a usable name becomes an empty array, which `flatMap` drops. If none has a
  // name, the whole note including its heading is left out.
  const names = models.flatMap((model) => nameOf(model) ?? [])
  if (names.length === 0) return null
  return (
    <div className="mt-1 border-t border-border px-2 pt-2 pb-1 text-caption text-muted-foreground">
      <p className="font-medium">{t(($) => $.pickers.model_unavailable_heading)}</p>
      <ul>
        {names.map((name) => (
          <li key={name} className="truncate">
            {name}
          </li>
        ))}
      </ul>
    </div>
  )
}
