/*
 * Renders a two-pane browser for runtime profiles: a list with custom and built-in sections, and a
 * details pane for the selected entry. The parent owns the selection as an id. A click on a row
 * reports the id upwards, and the new `selectedId` comes back down to highlight the row and to
 * look up the entry for the details pane. Creating and editing are handed to the parent, while
 * deletion runs here in a dialog that belongs to the details pane and clears the selection once it
 * succeeds.
 */
import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatCommandLine } from '@quorvel/core/runtimes/command-line.ts'
import {
  runtimeTypeLabel,
  type RuntimeCatalog,
  type RuntimeCatalogEntry,
} from '@quorvel/core/runtimes/runtime-profiles.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { ChevronRight, Pencil, Plus, SquareTerminal, Trash2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ProviderLogo } from '../components/provider-logo.tsx'
import { DeleteRuntimeProfileDialog } from './delete-runtime-profile-dialog.tsx'

interface ProfileCatalogProps {
  wsId: string
  catalog: RuntimeCatalog
  loading: boolean
  /**
   * Undefined means that nothing is selected. The id may belong to either section, as both share
   * this one value.
   */
  selectedId: string | undefined
  onSelect: (id: string | undefined) => void
  onCreate: () => void
  onEdit: (profile: RuntimeProfile) => void
}

/** Lists the custom runtimes and, for reference, the built-in ones. Shows the details of the selected one next to the list. */
export function ProfileCatalog({
  wsId,
  catalog,
  loading,
  selectedId,
  onSelect,
  onCreate,
  onEdit,
}: ProfileCatalogProps) {
  const { t } = useT('runtimes')
  const { customs, builtins } = catalog
  // The built-in section starts collapsed, whatever is selected. The lookup below ignores this
  // flag, so a built-in entry that the parent selects beforehand shows its details even though its
  // row is hidden.
  const [isBuiltinOpen, setBuiltinOpen] = useState(false)
  // An id found in neither list, such as one whose entry is gone after a refetch, gives undefined,
  // and the details pane then shows its placeholder.
  const selected = [...customs, ...builtins].find(({ id }) => id === selectedId)
  const toggleBuiltin = () => {
    setBuiltinOpen(!isBuiltinOpen)
    // `isBuiltinOpen` still holds the value from before the click, so true means that the section
    // is being collapsed. Clearing a built-in selection then avoids showing details for a row that
    // just disappeared. A selected custom entry stays selected.
    if (isBuiltinOpen && selected?.kind === 'builtin') onSelect(undefined)
  }
  return (
    <div className="grid min-h-0 grid-cols-1 gap-4 overflow-y-auto md:grid-cols-[minmax(0,5fr)_minmax(0,6fr)] md:overflow-visible">
      <div className="flex min-h-0 flex-col gap-3 md:max-h-[28rem] md:overflow-y-auto">
        <h3 className="text-title-sm">{t(($) => $.profiles.list_title)}</h3>
        {loading ? (
          <Spinner className="mx-auto my-8" />
        ) : (
          <>
            <section className="flex flex-col gap-1">
              <h4 className="text-caption font-medium text-muted-foreground">
                {t(($) => $.profiles.custom_section_title, { count: customs.length })}
              </h4>
              {customs.length > 0 ? (
                <EntryList
                  label={t(($) => $.profiles.custom_section_aria)}
                  entries={customs}
                  {...{ selectedId, onSelect }}
                />
              ) : (
                <CollectionPageState
                  icon={SquareTerminal}
                  size="compact"
                  title={t(($) => $.profiles.empty_title)}
                  description={t(($) => $.profiles.empty_description)}
                  actions={
                    <Button variant="outline" size="sm" onClick={onCreate}>
                      <Plus />
                      {t(($) => $.profiles.add_new)}
                    </Button>
                  }
                />
              )}
            </section>
            <section className="flex flex-col gap-1">
              <button
                type="button"
                aria-expanded={isBuiltinOpen}
                onClick={toggleBuiltin}
                className="flex min-h-9 items-center gap-2 rounded-sm text-left text-caption hover:bg-surface-hover"
              >
                <ChevronRight
                  size={14}
                  aria-hidden
                  className={cn(
                    'flex-none text-muted-foreground transition-[rotate] motion-reduce:transition-none',
                    isBuiltinOpen && 'rotate-90',
                  )}
                />
                <span className="font-medium text-muted-foreground">
                  {t(($) => $.profiles.builtin_section_title, { count: builtins.length })}
                </span>
                <span className="truncate text-faint-foreground">{t(($) => $.profiles.builtin_section_hint)}</span>
              </button>
              {isBuiltinOpen && (
                <EntryList
                  label={t(($) => $.profiles.builtin_section_aria)}
                  entries={builtins}
                  {...{ selectedId, onSelect }}
                />
              )}
            </section>
          </>
        )}
      </div>
      <div className="flex min-h-64 flex-col rounded-card border border-surface-border bg-surface">
        <EntryDetails
          key={selectedId}
          entry={selected}
          wsId={wsId}
          onEdit={onEdit}
          onDeleted={() => onSelect(undefined)}
        />
      </div>
    </div>
  )
}

/**
 * Takes the selection props from the catalog's own props, so that their types can't drift apart.
 */
interface EntryListProps extends Pick<ProfileCatalogProps, 'selectedId' | 'onSelect'> {
  label: string
  entries: readonly RuntimeCatalogEntry[]
}

/**
 * Binds each row to its entry's id, so rows report a plain click and don't need to know about ids.
 * Clicking the selected row selects it again instead of clearing the selection.
 */
const EntryList = ({ label, entries, selectedId, onSelect }: EntryListProps) => (
  <div role="listbox" aria-label={label} className="flex flex-col">
    {entries.map((entry) => (
      <EntryRow key={entry.id} entry={entry} isSelected={entry.id === selectedId} onSelect={() => onSelect(entry.id)} />
    ))}
  </div>
)

interface EntryRowProps {
  entry: RuntimeCatalogEntry
  isSelected: boolean
  onSelect: () => void
}

/**
 * Draws one option of the list. A custom entry gets a taller row with its own name above the
 * family label, plus a badge while it is disabled. A built-in entry has no profile, so the family
 * label serves as its name and the row is dimmed.
 */
function EntryRow({ entry, isSelected, onSelect }: EntryRowProps) {
  const { t } = useT('runtimes')
  const family = runtimeTypeLabel(entry.protocolFamily)
  // TypeScript narrows `entry` through this constant, which is what allows `entry.profile` in the
  // custom branch below. It must stay a `const` comparison on `kind` for that to work.
  const isCustom = entry.kind === 'custom'
  return (
    <button
      type="button"
      role="option"
      aria-selected={isSelected}
      onClick={onSelect}
      className={cn(
        'flex items-center gap-2.5 rounded-sm px-2 text-left hover:bg-surface-hover aria-selected:bg-surface-selected',
        isCustom ? 'min-h-12 py-1.5' : 'h-9 text-muted-foreground',
      )}
    >
      <ProviderLogo provider={entry.protocolFamily} className={cn('size-5 flex-none', !isCustom && 'opacity-60')} />
      {isCustom ? (
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-1.5">
            <span className="truncate font-medium">{entry.profile.display_name}</span>
            {!entry.profile.enabled && <Badge variant="secondary">{t(($) => $.profiles.badge_disabled)}</Badge>}
          </span>
          <span className="block truncate text-caption text-muted-foreground">{family}</span>
        </span>
      ) : (
        <>
          <span className="min-w-0 flex-1 truncate">{family}</span>
          <span className="text-caption text-faint-foreground">{t(($) => $.profiles.builtin_reference)}</span>
        </>
      )}
    </button>
  )
}

/**
 * `entry` is undefined when nothing is selected or the selected id is unknown.
 */
interface EntryDetailsProps extends Pick<ProfileCatalogProps, 'wsId' | 'onEdit'> {
  entry: RuntimeCatalogEntry | undefined
  onDeleted: () => void
}

/**
 * Shows one of three views: a placeholder without an entry, a read-only text for a built-in one,
 * or the profile's fields with edit and delete buttons for a custom one. The catalog passes
 * `selectedId` as the key, so changing the selection remounts this component and resets
 * `isDeleting`. A delete dialog opened for one profile therefore can't stay open for the next.
 */
function EntryDetails({ entry, wsId, onEdit, onDeleted }: EntryDetailsProps) {
  const { t } = useT('runtimes')
  const [isDeleting, setDeleting] = useState(false)
  // This return has to come after the hooks above, because React needs the same hooks to run on
  // every render, with or without an entry.
  if (!entry)
    return (
      <CollectionPageState
        className="m-auto"
        icon={SquareTerminal}
        size="compact"
        title={t(($) => $.profiles.detail.default_title)}
        description={t(($) => $.profiles.detail.default_description)}
      />
    )
  const family = runtimeTypeLabel(entry.protocolFamily)
  // Once built-in entries have returned here, the type of `entry` is narrowed to the custom kind,
  // which carries a `profile`.
  if (entry.kind === 'builtin')
    return (
      <div className="flex flex-col gap-3 p-4">
        <EntryHeading provider={entry.protocolFamily} title={family}>
          {t(($) => $.profiles.builtin_detail.read_only)}
        </EntryHeading>
        <p className="text-pretty text-muted-foreground">
          {t(($) => $.profiles.builtin_detail.description, { family })}
        </p>
      </div>
    )
  const { profile } = entry
  return (
    <>
      <div className="flex flex-1 flex-col gap-4 p-4">
        <EntryHeading provider={entry.protocolFamily} title={profile.display_name}>
          {family}
        </EntryHeading>
        <dl className="flex flex-col gap-3 [&_dd]:wrap-anywhere [&_dt]:text-caption [&_dt]:text-muted-foreground">
          <div>
            <dt>{t(($) => $.profiles.detail.base_family)}</dt>
            <dd>{family}</dd>
          </div>
          <div>
            <dt>{t(($) => $.profiles.detail.command)}</dt>
            <dd className="font-mono text-label font-normal">
              {formatCommandLine(profile.command_name, profile.fixed_args)}
            </dd>
          </div>
          <div>
            <dt>{t(($) => $.profiles.detail.description)}</dt>
            <dd>
              {profile.description || (
                <span className="text-muted-foreground">{t(($) => $.profiles.detail.no_description)}</span>
              )}
            </dd>
          </div>
        </dl>
      </div>
      <div className="flex justify-end gap-2 border-t px-4 py-3">
        <Button variant="outline" size="sm" onClick={() => onEdit(profile)}>
          <Pencil />
          {t(($) => $.profiles.detail.edit)}
        </Button>
        <Button variant="destructive" size="sm" onClick={() => setDeleting(true)}>
          <Trash2 />
          {t(($) => $.profiles.detail.delete)}
        </Button>
      </div>
      <DeleteRuntimeProfileDialog
        open={isDeleting}
        onOpenChange={setDeleting}
        profile={profile}
        wsId={wsId}
        onDeleted={() => {
          // Closes the dialog first, then lets the catalog clear the selection. Without the second
          // step, the parent would keep the id of a profile that no longer exists.
          setDeleting(false)
          onDeleted()
        }}
      />
    </>
  )
}

/**
 * Shared by the built-in and custom views. The children form the line below the title: a read-only
 * note for the former, the family label for the latter.
 */
const EntryHeading = ({ provider, title, children }: { provider: string; title: string; children: ReactNode }) => (
  <div className="flex items-center gap-3">
    <ProviderLogo provider={provider} className="size-8 flex-none" />
    <div className="min-w-0">
      <h3 className="truncate text-title-sm">{title}</h3>
      <p className="truncate text-caption text-muted-foreground">{children}</p>
    </div>
  </div>
)
