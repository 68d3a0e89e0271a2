import { useT } from '@quorvel/core/lib/use-t.ts'
import { Cpu } from 'lucide-react'
import { useState } from 'react'
import { ModelList, ModelRefreshButton } from './model-list.tsx'
import { handOn, SettingPicker, type SettingPickerLook } from './setting-picker.tsx'
import { useModelCatalog } from './use-model-catalog.ts'

export interface ModelPickerProps extends SettingPickerLook {
  runtimeId: string | null | undefined
  /** Also false if the viewer may not use the runtime. */
  runtimeOnline: boolean
  /** The model's id. Empty for the default model. */
  value: string
  /** Saves the selected model. It may return a promise. The caller must show errors. */
  onChange: (id: string) => unknown
}

/** The picker for an existing agent's model. If the runtime selects models itself, the stored model isn't changed. */
export function ModelPicker({ runtimeId, runtimeOnline, value, onChange, ...look }: ModelPickerProps) {
  const { t } = useT('agents')
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const catalog = useModelCatalog({ runtimeId, runtimeOnline })
  const text = value || t(($) => $.pickers.model_default)
  const managed = !catalog.isSupported && t(($) => $.pickers.model_managed_by_runtime)
  const choose = (id: string) => {
    setOpen(false)
    setSearch('')
    if (id !== value) void handOn(onChange, id)
  }
  return (
    <SettingPicker
      {...look}
      canEdit={look.canEdit !== false && !managed}
      label={t(($) => $.inspector.prop_model)}
      hint={t(($) => $.pickers.model_tooltip, { value: managed || text })}
      icon={<Cpu />}
      value={managed ? <em className="truncate font-sans text-muted-foreground">{managed}</em> : <Cut>{text}</Cut>}
      open={open}
      onOpenChange={setOpen}
      searchable
      searchPlaceholder={t(($) => $.pickers.model_search_placeholder)}
      searchAction={<ModelRefreshButton catalog={catalog} />}
      search={search}
      // The search text stays during the closing animation, so that the list doesn't change.
      onSearchChange={(next) => open && setSearch(next)}
    >
      <ModelList
        catalog={catalog}
        search={search}
        value={value}
        emptyText={t(($) => $.pickers.model_empty)}
        clearLabel={t(($) => $.pickers.model_clear)}
        onChoose={choose}
      />
    </SettingPicker>
  )
}

const Cut = ({ children }: { children: string }) => <span className="truncate font-mono text-caption">{children}</span>
