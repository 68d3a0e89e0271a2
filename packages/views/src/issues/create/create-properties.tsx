import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { CornerLeftUp, Ellipsis, ListTree } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { LabelPicker } from '../../labels/label-picker.tsx'
import { CustomPropertyValueInput } from '../../properties/custom-property-value-input.tsx'
import { CustomPropertyValueDisplay } from '../../properties/custom-property-value-display.tsx'
import { PropertyIcon } from '../../properties/property-icon.tsx'
import { FieldIcon } from '../fields/field-icon.tsx'
import { useIssueFieldLabel } from '../fields/use-issue-field-label.ts'
import { AssigneePicker } from '../pickers/assignee-picker.tsx'
import { StartDatePicker } from '../pickers/issue-date-pickers.tsx'
import { StatusPicker } from '../pickers/status-picker.tsx'
import { commonPickers, fieldPill, hasFieldValue } from './common-fields.tsx'
import type { Relation } from './create-relations.tsx'
import { MANUAL_CREATE_FIELDS, type CreateField, useIssueCreateSettingsStore } from './issue-create-settings-store.ts'
import type { ManualCreate } from './use-manual-create.ts'

const noProperties: Property[] = []

interface CreatePropertiesProps {
  form: ManualCreate
  /** Opens the picker for a parent or sub-issue. */
  onRelate: (relation: Relation) => void
  relations: ReactNode
}

/** The fields of a new issue as a row of buttons. Fields that aren't shown are in the menu at the end. */
export function CreateProperties({ form, onRelate, relations }: CreatePropertiesProps) {
  const { t: ofModals } = useT('modals')
  const { fields, setFields, openedPicker: opened, setOpenedPicker: setOpened, place } = form
  const { refusedId, setRefusedId } = form.refusedProperty
  const { data: properties = noProperties } = useQuery(propertyListOptions(useWorkspaceId()))
  const wanted = useIssueCreateSettingsStore((state) => state.manualCreateFields)
  const [fromMenu, setFromMenu] = useState<readonly string[]>([])
  const [menuButton, setMenuButton] = useState<HTMLButtonElement | null>(null)

  const openFromMenu = (key: string) => {
    setFromMenu((held) => [...held, key])
    setOpened(key)
  }
  const steer = (key: string) => ({
    open: opened === key,
    onOpenChange(isOpen: boolean) {
      setOpened(isOpen ? key : null)
      // If the user has cleared the field, its button unmounts and the focus is lost. The menu's button gets it then.
      if (!isOpen) setTimeout(() => document.activeElement === document.body && menuButton?.focus(), 50)
    },
  })
  const labelOf = useIssueFieldLabel()
  const hasValue = hasFieldValue(fields)
  const pill = (field: CreateField) => fieldPill(labelOf(field), fromMenu.includes(field) ? steer(field) : undefined)
  const pickers: Record<CreateField, () => ReactNode> = {
    status: () => (
      <StatusPicker {...pill('status')} status={fields.status} projectId={fields.projectId} onUpdate={setFields} />
    ),
    ...commonPickers(fields, setFields, pill),
    assignee: () => (
      <AssigneePicker
        {...pill('assignee')}
        assigneeType={fields.assignee?.type ?? null}
        assigneeId={fields.assignee?.id ?? null}
        recordPicks={false}
        onUpdate={({ assignee_type: type, assignee_id: id }) =>
          setFields({ assignee: type && id ? { type, id } : null })
        }
      />
    ),
    labels: () => (
      <LabelPicker
        {...pill('labels')}
        selectedIds={fields.labelIds}
        onSelectedIdsChange={(labelIds) => setFields({ labelIds })}
        onCreating={form.onCreatingLabel}
      />
    ),
    start_date: () => (
      <StartDatePicker
        {...pill('start_date')}
        startDate={fields.startDate}
        onUpdate={({ start_date: startDate }) => setFields({ startDate })}
      />
    ),
  }
  const isShown = (field: CreateField) => wanted.includes(field) || hasValue[field] || opened === field
  const isPropertyShown = ({ id }: Property) => id in fields.properties || opened === id || refusedId === id

  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {MANUAL_CREATE_FIELDS.filter(isShown).map((field) => (
        <span key={field} className="contents">
          {pickers[field]()}
        </span>
      ))}
      {properties.filter(isPropertyShown).map((property) => {
        const { id, name } = property
        const value = fields.properties[id]
        return (
          <CustomPropertyValueInput
            key={id}
            property={property}
            value={value}
            {...steer(id)}
            onChange={(next) => {
              const others = omit(fields.properties, [id])
              setFields({ properties: next === undefined || next === null ? others : { ...others, [id]: next } })
              if (refusedId === id) setRefusedId(null)
            }}
            triggerRender={
              refusedId === id ? <PillButton data-property-error className="ring-2 ring-destructive" /> : <PillButton />
            }
            trigger={
              <>
                <PropertyIcon property={property} />
                <span className="truncate">{name}</span>
                {value !== undefined && <CustomPropertyValueDisplay property={property} value={value} />}
              </>
            }
          />
        )
      })}
      {relations}
      <DropdownMenu>
        <DropdownMenuTrigger
          ref={setMenuButton}
          render={
            <IconButton label={ofModals(($) => $.create_issue.more_fields)} size="icon-sm" className="rounded-full" />
          }
        >
          <Ellipsis size={16} />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="max-h-(--available-height) overflow-y-auto">
          {MANUAL_CREATE_FIELDS.filter((field) => !isShown(field)).map((field) => (
            <DropdownMenuItem key={field} onClick={() => openFromMenu(field)}>
              <FieldIcon field={field} size={14} />
              {labelOf(field)}
            </DropdownMenuItem>
          ))}
          {properties
            .filter((property) => !isPropertyShown(property))
            .map((property) => (
              <DropdownMenuItem key={property.id} onClick={() => openFromMenu(property.id)}>
                <PropertyIcon property={property} />
                {property.name}
              </DropdownMenuItem>
            ))}
          <DropdownMenuSeparator />
          {place.parentId === null && (
            <DropdownMenuItem onClick={() => onRelate('parent')}>
              <CornerLeftUp size={14} />
              {ofModals(($) => $.create_issue.add_parent)}
            </DropdownMenuItem>
          )}
          <DropdownMenuItem onClick={() => onRelate('sub-issue')}>
            <ListTree size={14} />
            {ofModals(($) => $.create_issue.add_sub_issue)}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  )
}
