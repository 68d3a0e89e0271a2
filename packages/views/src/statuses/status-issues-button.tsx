import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'

/** Opens the list of issues with a status. */
export function StatusIssuesButton(props: Pick<ButtonProps, 'size' | 'disabled' | 'onClick'>) {
  const { t } = useT('settings')
  return (
    <Button variant="outline" {...props}>
      {t(($) => $.issue_statuses.view_issues)}
    </Button>
  )
}
