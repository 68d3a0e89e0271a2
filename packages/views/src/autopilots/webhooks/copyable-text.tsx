/*
 * Renders a labelled, scrollable box with a copy button. The length limit applies only to what is
 * rendered, and a marker shows that text was left out; the button receives the full value. Its
 * icon and label both follow the `copied` state of the copy hook.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import type { ReactNode } from 'react'
import { useCopyWithToast } from '../../platform/use-copy-with-toast.ts'

/** The maximum number of rendered characters. Request bodies can have several megabytes. */
const MAX_SHOWN = 4096

interface CopyableTextProps {
  label: ReactNode
  value: string
}

/** Shows the start of a long technical text and copies all of it. */
export function CopyableText({ label, value }: CopyableTextProps) {
  const { t } = useT('autopilots')
  const { copied, copy } = useCopyWithToast(
    t(($) => $.webhook_payload.copied),
    t(($) => $.webhook_payload.copy_failed),
    1500,
  )
  // A value of exactly 4096 characters is shown whole and without the marker; at 4097, the last
  // one is cut off. React inserts the value as text, so markup in a request body is displayed and
  // not interpreted.
  return (
    <div className="overflow-hidden rounded-card border border-surface-border">
      <div className="flex h-8 items-center gap-2 bg-surface-sunken pr-1 pl-3 text-caption text-muted-foreground">
        <span className="min-w-0 flex-1 truncate">{label}</span>
        <Button variant="ghost" size="xs" onClick={() => void copy(value)}>
          <CopyCheckIcon copied={copied} className="[&>svg]:size-3.5" />
          {copied ? t(($) => $.webhook_payload.copied_short) : t(($) => $.webhook_payload.copy)}
        </Button>
      </div>
      <pre className="max-h-60 overflow-y-auto px-3 py-2 font-mono text-caption wrap-anywhere whitespace-pre-wrap">
        {value.length > MAX_SHOWN ? (
          <>
            {value.slice(0, MAX_SHOWN)}
            <span className="text-muted-foreground">{t(($) => $.webhook_payload.truncated_marker)}</span>
          </>
        ) : (
          value
        )}
      </pre>
    </div>
  )
}
