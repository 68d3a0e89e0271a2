/*
 * Shows the chosen actor in a button that opens a searchable list. The search text travels from
 * the picker's field through this component's state to the sections. A pick goes to the caller and
 * then closes the list. The choice itself isn't stored here, so the button changes only when the
 * caller passes a new `chosen`.
 */
import { UserPlus } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { FormTriggerChevron } from '../pickers/form-trigger-chevron.tsx'
import { formTriggerClass } from '../pickers/form-trigger-class.ts'
import { PropertyPicker } from '../pickers/property-picker.tsx'
import { usePickerOpen } from '../pickers/use-picker-open.ts'
import { ActorAvatar } from './actor-avatar.tsx'
import { ActorSections, type ActorChoice, type ActorSectionsProps } from './actor-sections.tsx'

/**
 * `Choice` ties the sections to `onPick`, so the caller gets back the same type of entry that it
 * put in.
 */
interface FormActorPickerProps<Choice extends ActorChoice> extends Pick<
  ActorSectionsProps<Choice>,
  'sections' | 'onPick'
> {
  /**
   * The id of the element that labels the field. The button refers to it as its description, so
   * its content can remain its name.
   */
  labelId: string
  /**
   * Type and id together identify the actor. If undefined, the placeholder is shown and no entry
   * is marked as selected.
   */
  chosen: Pick<Choice, 'type' | 'id'> | undefined
  placeholder: string
  searchPlaceholder: string
  /** Whether the list is open. If undefined, the picker manages that itself. */
  open?: boolean
  onOpenChange?: (open: boolean) => void
  /** Shown beside the avatar of the chosen actor. */
  children: ReactNode
}

/** A form field that lets the user choose one person, agent or squad from a searchable list. */
export function FormActorPicker<Choice extends ActorChoice>({
  labelId,
  sections,
  chosen,
  placeholder,
  searchPlaceholder,
  onPick,
  open: givenOpen,
  onOpenChange,
  children,
}: FormActorPickerProps<Choice>) {
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange })
  // Kept here because the search field and the list are in separate components.
  const [search, setSearch] = useState('')
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      width="w-(--anchor-width)"
      align="start"
      searchable
      searchPlaceholder={searchPlaceholder}
      onSearchChange={setSearch}
      triggerRender={<button type="button" aria-describedby={labelId} className={formTriggerClass} />}
      trigger={
        <>
          {chosen ? (
            <>
              <ActorAvatar actorType={chosen.type} actorId={chosen.id} size="sm" showStatusDot profileLink={false} />
              {children}
            </>
          ) : (
            <>
              <UserPlus size={16} className="flex-none text-muted-foreground" />
              <span className="flex-1 truncate text-muted-foreground">{placeholder}</span>
            </>
          )}
          <FormTriggerChevron />
        </>
      }
    >
      <ActorSections
        sections={sections}
        search={search}
        isSelected={({ type, id }) => type === chosen?.type && id === chosen.id}
        onPick={(choice: Choice) => {
          onPick(choice)
          setOpen(false)
        }}
      />
    </PropertyPicker>
  )
}
