import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'

/** Leads to the issues that have a status. */
export function StatusIssuesButton({ disabled = false, onClick }: { disabled?: boolean; onClick: () => void }) {
  const { t } = useT('settings')
  return (
    <Button variant="outline" size="sm" disabled={disabled} onClick={onClick}>
      {t(($) => $.issue_statuses.view_issues)}
    </Button>
  )
}
