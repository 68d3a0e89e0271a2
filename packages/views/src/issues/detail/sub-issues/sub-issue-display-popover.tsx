import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import {
  SUB_ISSUE_ROW_PROPERTY_KEYS,
  useSubIssueDisplayStore,
} from '@quorvel/core/issues/stores/sub-issue-display-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { SlidersHorizontal } from 'lucide-react'
import type { ReactNode } from 'react'
import { PropertyIcon } from '../../../properties/property-icon.tsx'
import { displayedFieldLabels } from '../../fields/issue-fields.ts'

/** Chooses the fields of sub-issue rows, for all issues. */
export function SubIssueDisplayPopover({ workspaceProperties }: { workspaceProperties: readonly Property[] }) {
  const { t } = useT('issues')
  const { rowProperties, rowPropertyIds, toggleRowProperty, toggleRowPropertyId } = useSubIssueDisplayStore()
  return (
    <Popover>
      <PopoverTrigger
        render={
          <IconButton size="icon-xs" label={t(($) => $.display.tooltip)} tooltipSide="bottom">
            <SlidersHorizontal />
          </IconButton>
        }
      />
      <PopoverContent align="end" className="w-56 gap-0 p-1">
        {SUB_ISSUE_ROW_PROPERTY_KEYS.map((key) => (
          <Choice key={key} checked={rowProperties[key]} onChange={() => toggleRowProperty(key)}>
            <span className="truncate">{t(($) => $.detail[displayedFieldLabels[key]])}</span>
          </Choice>
        ))}
        {workspaceProperties.map((property) => (
          <Choice
            key={property.id}
            checked={rowPropertyIds.includes(property.id)}
            onChange={() => toggleRowPropertyId(property.id)}
          >
            <PropertyIcon property={property} className="flex-none text-muted-foreground" />
            <span className="truncate">{property.name}</span>
          </Choice>
        ))}
      </PopoverContent>
    </Popover>
  )
}

interface ChoiceProps {
  checked: boolean
  onChange: () => void
  children: ReactNode
}

const Choice = ({ checked, onChange, children }: ChoiceProps) => (
  <label className="flex h-8 cursor-pointer items-center gap-2 rounded-sm px-2 text-label font-normal hover:bg-accent">
    {children}
    <Switch size="sm" className="ml-auto" checked={checked} onCheckedChange={onChange} />
  </label>
)
