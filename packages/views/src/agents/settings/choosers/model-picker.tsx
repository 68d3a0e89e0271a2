import { useT } from '@quorvel/core/lib/use-t.ts'
import { Cpu } from 'lucide-react'
import { useState } from 'react'
import { ModelList, ModelRefreshButton } from './model-list.tsx'
import { handOn, SettingPicker, type SettingPickerLook } from './setting-picker.tsx'
import { useModelCatalog } from './use-model-catalog.ts'

export interface ModelPickerProps extends SettingPickerLook {
  runtimeId: string | null | undefined
  /** False also if the viewer may not use the runtime. */
  runtimeOnline: boolean
  /** Empty for the default model. */
  value: string
  /** May return a promise. The caller reports failures. */
  onChange: (id: string) => unknown
}

/** The model of an existing agent. A runtime that chooses for itself leaves the stored model alone. */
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
      // A list that is closed without a choice keeps its search.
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
