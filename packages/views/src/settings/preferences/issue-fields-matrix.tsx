/*
 * Draws a table with one row per issue field and one column per dialog, where a ticked box means
 * that the field is always visible there. The boxes read two lists in the settings store and write
 * straight back to it, so there is nothing to submit. The fields of the manual dialog set the
 * rows, and the quick dialog may support fewer of them.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@quorvel/ui/components/table.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import {
  MANUAL_CREATE_FIELDS,
  QUICK_CREATE_FIELDS,
  useIssueCreateSettingsStore,
} from '../../issues/create/issue-create-settings-store.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'

/** Selects which fields are always visible on the toolbars of the two dialogs for creating issues. */
export function IssueFieldsMatrix() {
  const { t } = useT('settings')
  // Taken without a selector, so the table renders again whenever anything in this store changes.
  // Each setter gets the field and the wanted state, not a toggle.
  const settings = useIssueCreateSettingsStore()
  // Used twice: as the column heading and in the names of the checkboxes below it.
  const quick = t(($) => $.preferences.issue_fields.quick)
  const manual = t(($) => $.preferences.issue_fields.manual)
  // Stands in place of a checkbox where the quick dialog lacks the field. The dash alone says
  // nothing to a screen reader, so this text is both its tooltip and its accessible name.
  const unsupported = t(($) => $.preferences.issue_fields.unsupported)
  return (
    <SettingsCard>
      <Table>
        <TableHeader>
          <TableRow>
            <TableHead className="pl-4">{t(($) => $.preferences.issue_fields.field)}</TableHead>
            <TableHead className="w-36 text-center">{quick}</TableHead>
            <TableHead className="w-36 text-center">{manual}</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {MANUAL_CREATE_FIELDS.map((field) => {
            // Joined with the dialog's name for each checkbox, because two boxes in one row would
            // otherwise have the same accessible name.
            const title = t(($) => $.issue.fields[field])
            return (
              <TableRow key={field}>
                <TableCell className="pl-4">{title}</TableCell>
                <TableCell className="text-center">
                  {QUICK_CREATE_FIELDS.includes(field) ? (
                    <Checkbox
                      className="mx-auto"
                      aria-label={`${title} · ${quick}`}
                      checked={settings.quickCreateFields.includes(field)}
                      onCheckedChange={(visible) => settings.setQuickCreateFieldVisible(field, visible)}
                    />
                  ) : (
                    <TooltipHint label={unsupported}>
                      <span role="img" aria-label={unsupported} className="text-faint-foreground">
                        —
                      </span>
                    </TooltipHint>
                  )}
                </TableCell>
                <TableCell className="text-center">
                  <Checkbox
                    className="mx-auto"
                    aria-label={`${title} · ${manual}`}
                    checked={settings.manualCreateFields.includes(field)}
                    onCheckedChange={(visible) => settings.setManualCreateFieldVisible(field, visible)}
                  />
                </TableCell>
              </TableRow>
            )
          })}
        </TableBody>
      </Table>
    </SettingsCard>
  )
}
