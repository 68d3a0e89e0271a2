import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Calendar } from 'lucide-react'
import type { ReactElement, ReactNode } from 'react'
import { CustomPropertyValueDisplay } from './custom-property-value-display.tsx'
import { DateOnlyPicker } from '../pickers/date-only-picker.tsx'
import { PickerItem } from '../pickers/picker-item.tsx'
import { PropertyPicker } from '../pickers/property-picker.tsx'
import { usePickerOpen } from '../pickers/use-picker-open.ts'
import { ActorPropertyPicker } from './actor-property-picker.tsx'
import { ListPropertyEditor } from './list-property-editor.tsx'
import { OptionPropertyPicker } from './option-property-picker.tsx'
import { isReadOnlyProperty } from './property-types.ts'
import { TextishPropertyEditor } from './textish-property-editor.tsx'

export interface CustomPropertyValueInputProps {
  property: Property
  value: unknown
  /** Given for several issues: the entries that only some of them have. `value` is what all have in common. */
  partly?: readonly unknown[] | undefined
  /**
   * Receives undefined to clear the value. If the promise rejects, the editors for texts, numbers, addresses and lists
   * keep the typed text and show the error. For other types, the promise must not reject.
   */
  onChange: (next: unknown) => void | Promise<void>
  defaultOpen?: boolean
  open?: boolean
  onOpenChange?: (open: boolean) => void
  /** Replaces the value in the trigger. */
  trigger?: ReactNode
  triggerRender?: ReactElement
}

/** Common props of the inputs for all types. */
export interface PropertyInputProps {
  property: Property
  value: unknown
  partly: readonly unknown[] | undefined
  open: boolean
  onOpenChange: (open: boolean) => void
  trigger: ReactNode
  triggerRender?: ReactElement | undefined
  onChange: (next: unknown) => void | Promise<void>
  /** Picker row that clears the value and closes the picker. */
  emptyRow: ReactNode
}

/** Input for a value, depending on the type of the property. Doesn't save anything. */
export function CustomPropertyValueInput({
  property,
  value,
  partly,
  onChange,
  defaultOpen,
  open: givenOpen,
  onOpenChange,
  trigger = <CustomPropertyValueDisplay property={property} value={value} />,
  triggerRender,
}: CustomPropertyValueInputProps) {
  const { t } = useT('issues')
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange, defaultOpen })
  const none = t(($) => $.pickers.custom_property.none)
  const choose = (next: unknown) => {
    void onChange(next)
    setOpen(false)
  }
  // Several issues have an item of their own in the menu, because clearing all their values is more than a change of one entry.
  const emptyRow = !partly && (
    <PickerItem emptyValue selected={value === undefined || value === null} onClick={() => choose(undefined)}>
      <span className="text-muted-foreground">{none}</span>
    </PickerItem>
  )
  const place = { open, onOpenChange: setOpen, trigger, triggerRender }
  const input: PropertyInputProps = { ...place, property, value, partly, onChange, emptyRow }

  if (isReadOnlyProperty(property))
    return (
      <PropertyPicker
        {...place}
        align="start"
        footer={
          <p className="px-2 py-1 text-caption text-muted-foreground">
            {property.archived
              ? t(($) => $.pickers.custom_property.archived_hint)
              : t(($) => $.pickers.custom_property.unknown_value_hint)}
          </p>
        }
      >
        {emptyRow}
      </PropertyPicker>
    )
  switch (property.type) {
    case 'select':
    case 'multi_select':
      return <OptionPropertyPicker {...input} />
    case 'actor':
    case 'multi_actor':
      return <ActorPropertyPicker {...input} />
    case 'multi_text':
    case 'multi_url':
      return <ListPropertyEditor {...input} />
    case 'date':
      return (
        <DateOnlyPicker
          {...place}
          value={typeof value === 'string' ? value : partly ? undefined : null}
          onChange={(day) => onChange(day ?? undefined)}
          icon={<Calendar size={14} />}
          placeholder={none}
          emptyLabel={none}
        />
      )
    case 'checkbox':
      return (
        <PropertyPicker {...place} align="start" width="w-40">
          {emptyRow}
          {[true, false].map((answer) => (
            <PickerItem key={String(answer)} selected={value === answer} onClick={() => choose(answer)}>
              {answer
                ? t(($) => $.pickers.custom_property.true_label)
                : t(($) => $.pickers.custom_property.false_label)}
            </PickerItem>
          ))}
        </PropertyPicker>
      )
    default:
      return <TextishPropertyEditor key={property.id} {...input} />
  }
}
