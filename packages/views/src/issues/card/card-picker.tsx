import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ReactElement } from 'react'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import { type EditableIssueField, issueFieldPickers } from '../fields/issue-field-pickers.tsx'
import { CardControl } from './card-control.tsx'

interface CardPickerProps {
  issue: Issue
  field: EditableIssueField
  onUpdate: (patch: IssueUpdate) => void
  /** The button that shows the value and opens the picker. */
  trigger: ReactElement
  tooltip?: string
  className?: string
}

/** A value on a card that can be changed with a picker. */
export const CardPicker = ({ issue, field, onUpdate, trigger, tooltip, className = 'flex' }: CardPickerProps) => (
  <CardControl className={className}>
    <DeferredPopup triggerRender={trigger} tooltip={tooltip}>
      {(open, onOpenChange) =>
        issueFieldPickers[field](issue, {
          open,
          onOpenChange,
          onUpdate,
          triggerRender: trigger,
          tooltip,
          align: 'start',
        })
      }
    </DeferredPopup>
  </CardControl>
)
