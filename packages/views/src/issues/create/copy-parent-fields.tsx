import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import {
  copyableParentProperties,
  copyParentIssueFields,
  type ParentField,
} from '@quorvel/core/issues/sub-issue-defaults.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverTitle,
  PopoverTrigger,
} from '@quorvel/ui/components/popover.tsx'
import { useState, type ReactNode } from 'react'
import { CustomPropertyValueDisplay } from '../../properties/custom-property-value-display.tsx'
import { useIssueFieldLabel } from '../fields/use-issue-field-label.ts'

interface CopyParentFieldsProps {
  parent: Issue
  properties: readonly Property[]
  onCopy: (copy: ReturnType<typeof copyParentIssueFields>) => void
  disabled?: boolean
}

/** Copies selected values of the parent to a new sub-issue. */
export function CopyParentFields({ parent, properties, onCopy, disabled = false }: CopyParentFieldsProps) {
  const { t } = useT('modals')
  const { t: ofIssues } = useT('issues')
  const labelOf = useIssueFieldLabel()
  const [open, setOpen] = useState(false)
  const [chosen, setChosen] = useState<readonly ParentField[]>([])
  const labels = (parent.labels ?? []).map(({ name }) => name)
  const rows: { key: ParentField; label: string; value: ReactNode }[] = [
    {
      key: 'priority',
      label: labelOf('priority'),
      value: ofIssues(($) => $.priority[parent.priority]),
    },
    {
      key: 'labels',
      label: labelOf('labels'),
      value: labels.length > 0 ? labels.join(', ') : t(($) => $.copy_parent_fields.no_labels),
    },
  ]
  if (parent.start_date) rows.push({ key: 'start_date', label: labelOf('start_date'), value: parent.start_date })
  if (parent.due_date) rows.push({ key: 'due_date', label: labelOf('due_date'), value: parent.due_date })
  for (const property of copyableParentProperties(parent, properties))
    rows.push({
      key: `property:${property.id}`,
      label: property.name,
      value: <CustomPropertyValueDisplay property={property} value={parent.properties?.[property.id]} />,
    })

  return (
    <Popover
      open={open && !disabled}
      onOpenChange={(next) => {
        if (next) setChosen([])
        setOpen(next)
      }}
    >
      <PopoverTrigger disabled={disabled} render={<Button variant="ghost" size="xs" />}>
        {t(($) => $.copy_parent_fields.trigger)}
      </PopoverTrigger>
      <PopoverContent align="end" className="w-80 max-w-[calc(100vw-2rem)]">
        <div className="flex flex-col gap-1">
          <PopoverTitle>{t(($) => $.copy_parent_fields.title)}</PopoverTitle>
          <PopoverDescription>
            {t(($) => $.copy_parent_fields.description, { identifier: parent.identifier })}
          </PopoverDescription>
        </div>
        <div className="-mx-1.5 max-h-64 overflow-y-auto">
          {rows.map(({ key, label, value }) => (
            <label
              key={key}
              className="flex min-h-8 cursor-pointer items-center gap-2 rounded-sm px-1.5 text-label font-normal hover:bg-accent"
            >
              <Checkbox
                aria-label={label}
                checked={chosen.includes(key)}
                onCheckedChange={() => setChosen((held) => toggled(held, key))}
              />
              <span className="min-w-0 flex-1 truncate">{label}</span>
              <span className="max-w-40 truncate text-right text-muted-foreground">{value}</span>
            </label>
          ))}
        </div>
        <p className="text-caption text-muted-foreground">{t(($) => $.copy_parent_fields.manual_only)}</p>
        <div className="flex justify-end gap-2">
          <Button variant="outline" size="sm" onClick={() => setOpen(false)}>
            {t(($) => $.common.cancel)}
          </Button>
          <Button
            size="sm"
            disabled={chosen.length === 0 || disabled}
            onClick={() => {
              onCopy(copyParentIssueFields(parent, chosen, properties))
              setOpen(false)
            }}
          >
            {t(($) => $.copy_parent_fields.apply, { count: chosen.length })}
          </Button>
        </div>
      </PopoverContent>
    </Popover>
  )
}
