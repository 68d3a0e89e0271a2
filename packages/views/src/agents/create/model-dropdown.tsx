/*
 * Lets the user pick a model from the catalog of the given runtime source, or explains that the
 * runtime manages the model itself. The parent owns the chosen id, while the open state and the
 * search text live here. The catalog decides which of the two views appears, and its model names
 * supply the trigger's second line. A model id left over when the catalog reports no support is
 * cleared by an effect, apart from the user's own choices.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Cpu, Info } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useState } from 'react'
import { FormTriggerChevron } from '../../pickers/form-trigger-chevron.tsx'
import { formTriggerClass } from '../../pickers/form-trigger-class.ts'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { ModelList, ModelRefreshButton } from '../settings/choosers/model-list.tsx'
import { modelLabel, useModelCatalog, type ModelSource } from '../settings/choosers/use-model-catalog.ts'

/**
 * The component takes out its own props and hands all the rest to the catalog hook as one source.
 */
export interface ModelDropdownProps extends ModelSource {
  /** The model's id. Empty for the default model. */
  value: string
  onChange: (id: string) => void
  /**
   * Called when the field clears the model itself, because the runtime offers no choice of models. The default is
   * `onChange`.
   */
  onAutomaticChange?: (id: string) => void
  /**
   * Keeps the picker closed and makes the empty text ask for a runtime. The automatic clearing
   * doesn't depend on it.
   */
  disabled?: boolean
}

/** The field for the model of a new agent. */
export function ModelDropdown({
  value,
  onChange,
  onAutomaticChange = onChange,
  disabled = false,
  ...source
}: ModelDropdownProps) {
  const { t } = useT('agents')
  const failureText = useFailureText()
  const labelId = useId()
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const catalog = useModelCatalog(source)
  // Becomes false again once the parent has stored the empty id, so one clear is enough. For
  // example, 'm1' without support gives true, the effect reports '', and the next render gives
  // false.
  const mustClear = !catalog.isSupported && value !== ''
  // Reads the latest callback without being a dependency, so a parent that passes a new function
  // on each render doesn't run the effect again.
  const clear = useEffectEvent(() => onAutomaticChange(''))
  useEffect(() => {
    if (mustClear) clear()
  }, [mustClear])

  // A choice from the list goes to `onChange`, so a parent that passes both callbacks can tell it
  // from a clear made by the field.
  const choose = (id: string) => {
    setOpen(false)
    setSearch('')
    onChange(id)
  }
  // Stands in for an empty id. The disabled case is tested first, so a disabled field asks for a
  // runtime even if the source is offline.
  const emptyText = disabled
    ? t(($) => $.model_dropdown.select_runtime_first)
    : source.runtimeOnline
      ? t(($) => $.model_dropdown.default_provider)
      : t(($) => $.model_dropdown.runtime_offline_manual)
  // The first line shows the raw id, so the label appears below it only if it differs. The id
  // 'x-1' with the label 'X One' takes two lines, with the label 'x-1' just one.
  const secondLine = modelLabel(catalog.models, value)
  return (
    <div role="group" aria-labelledby={labelId} className="flex min-w-0 flex-col gap-1.5">
      <div className="flex min-h-(--button-height-sm) items-center justify-between gap-2">
        <span id={labelId} className="text-label">
          {t(($) => $.model_dropdown.label)}
        </span>
        {catalog.error && (
          <span title={failureText(catalog.error).trim()} className="truncate text-caption text-destructive">
            {t(($) => $.model_dropdown.discovery_failed)}
          </span>
        )}
      </div>
      {catalog.isSupported ? (
        <PropertyPicker
          open={open}
          onOpenChange={(next) => setOpen(next && !disabled)}
          width="w-(--anchor-width)"
          align="start"
          searchable
          searchPlaceholder={t(($) => $.pickers.model_search_placeholder)}
          searchAction={<ModelRefreshButton catalog={catalog} />}
          search={search}
          // The search text stays during the closing animation, so that the list doesn't change.
          onSearchChange={(next) => open && setSearch(next)}
          triggerRender={
            <button type="button" disabled={disabled} className={`${formTriggerClass} disabled:opacity-50`} />
          }
          trigger={
            <>
              <Cpu size={16} className="flex-none text-muted-foreground" />
              <span className="min-w-0 flex-1">
                <span className={value ? 'block truncate' : 'block truncate text-muted-foreground'}>
                  {value || emptyText}
                </span>
                {secondLine && secondLine !== value && (
                  <span className="block truncate text-caption text-muted-foreground">{secondLine}</span>
                )}
              </span>
              <FormTriggerChevron />
            </>
          }
        >
          <ModelList
            isGrouped
            catalog={catalog}
            search={search}
            value={value}
            emptyText={t(($) => $.pickers.model_empty_with_dot)}
            clearLabel={t(($) => $.model_dropdown.clear_full)}
            onChoose={choose}
          />
        </PropertyPicker>
      ) : (
        <div className="flex gap-2 rounded-md border border-dashed border-input p-3 text-label font-normal">
          <Info size={16} aria-hidden className="mt-0.5 flex-none text-muted-foreground" />
          <div>
            <p className="font-medium">{t(($) => $.model_dropdown.managed_by_runtime_title)}</p>
            <p className="text-muted-foreground">{t(($) => $.model_dropdown.managed_by_runtime_hint)}</p>
          </div>
        </div>
      )}
    </div>
  )
}
