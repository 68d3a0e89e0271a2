/*
 * Shows a small form in a popover that sends the URL of a pull request to the server and links it
 * to the issue. The popover keeps the typed text and its open state, while the mutation holds the
 * pending and error states that the form displays. A success reports to the parent and then
 * closes, and a failure leaves the form open with its text for another attempt.
 */
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useLinkIssuePullRequest } from '@quorvel/core/source-control/issue-pull-requests.ts'
import { useGitHubSettings } from '@quorvel/core/source-control/use-github-settings.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Plus } from 'lucide-react'
import { useId, useState } from 'react'
import { useReopenOnReveal } from '../../../../issue-wakeups/use-reopen-on-reveal.ts'

interface LinkPullRequestPopoverProps {
  issueId: string
  identifier: string
  /**
   * Opens the popover on mount, and is also handed to the reveal hook for later changes.
   */
  defaultOpen?: boolean
  /**
   * Runs only after the server has accepted the link, and before onClosed.
   */
  onLinked: () => void
  /**
   * Runs on each close, whether the form was dismissed or the link succeeded.
   */
  onClosed: () => void
}

/** Popover to link a pull request by its URL. */
export function LinkPullRequestPopover({
  issueId,
  identifier,
  defaultOpen = false,
  onLinked,
  onClosed,
}: LinkPullRequestPopoverProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(defaultOpen)
  const [url, setUrl] = useState('')
  const link = useLinkIssuePullRequest(issueId)
  const { autoLinkPRs } = useGitHubSettings()
  // The error and the hint share one id, as at most one of them is rendered. The field's
  // description can thus point to whichever is there.
  const [inputId, statusId] = [useId(), useId()]
  // The state above reads defaultOpen only on the first render, so opening at a later time has to
  // go through this callback.
  useReopenOnReveal(defaultOpen, () => setOpen(true))

  // The component stays mounted while the popover is closed. Without the mutation reset, an old
  // error would greet the next opening.
  const reset = () => {
    setUrl('')
    link.reset()
  }
  const close = () => {
    setOpen(false)
    reset()
    onClosed()
  }
  // Only the request uses the trimmed text. The field keeps what was typed, spaces included.
  const address = url.trim()
  const submit = async () => {
    // Blank input and a request under way both end here, with the popover left as it is.
    if (!address || link.isPending) return
    try {
      await link.mutateAsync({ url: address })
    } catch {
      return // The form shows the error below the field.
    }
    // Called before the popover closes, so that the section already counts the new pull request and stays open.
    onLinked()
    close()
  }
  // A 404 gets its own message, which says that no pull request was found. Other failures share a
  // general one.
  const isUnknown = hasStatus(link.error, 404)
  return (
    <Popover
      open={open}
      onOpenChange={(next) => {
        // Dismissals must go through close, or the parent would not hear of them and the text
        // would remain.
        if (next) setOpen(true)
        else close()
      }}
    >
      <PopoverTrigger
        render={
          <IconButton size="icon-xs" label={t(($) => $.pr_automation.link_action)}>
            <Plus />
          </IconButton>
        }
      />
      <PopoverContent align="end">
        <form
          noValidate
          className="flex flex-col gap-2"
          onSubmit={(event) => {
            // Stops the browser from submitting the form itself, which would load a new page.
            event.preventDefault()
            void submit()
          }}
        >
          <Label htmlFor={inputId}>{t(($) => $.pr_automation.link_action)}</Label>
          <Input
            id={inputId}
            type="text"
            inputMode="url"
            autoComplete="off"
            spellCheck={false}
            placeholder={t(($) => $.pr_automation.link_placeholder)}
            readOnly={link.isPending}
            value={url}
            aria-invalid={link.isError || undefined}
            aria-describedby={link.isError || autoLinkPRs ? statusId : undefined}
            onChange={(event) => {
              setUrl(event.target.value)
              // Editing takes away the outdated error, and the hint can return in its place.
              if (link.isError) link.reset()
            }}
          />
          {link.isError ? (
            <FieldError id={statusId}>
              {isUnknown ? t(($) => $.pr_automation.link_not_found) : t(($) => $.pr_automation.link_failed)}
            </FieldError>
          ) : (
            autoLinkPRs && (
              <p id={statusId} className="text-caption text-muted-foreground">
                {t(($) => $.pr_automation.link_hint, { identifier })}
              </p>
            )
          )}
          <Button type="submit" size="sm" className="self-end" disabled={!address} loading={link.isPending}>
            {t(($) => $.pr_automation.link_submit)}
          </Button>
        </form>
      </PopoverContent>
    </Popover>
  )
}
