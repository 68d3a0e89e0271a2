import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Eye, EyeOff } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useCopyWithToast } from '../../platform/use-copy-with-toast.ts'
import { maskAutopilotWebhookUrl } from './webhook-url.ts'

interface WebhookUrlFieldProps {
  url: string
  size?: 'sm' | 'md'
  /** Additional buttons at the end of the field. */
  actions?: ReactNode
}

/** Shows a webhook's URL. It is hidden until the user reveals it, because whoever knows the URL can start the autopilot. */
export function WebhookUrlField({ url, size = 'sm', actions }: WebhookUrlFieldProps) {
  const { t } = useT('autopilots')
  // The URL that the user has revealed. It is compared with `url`, so that a new URL is hidden again.
  const [revealedUrl, setRevealedUrl] = useState<string>()
  const { copied, copy } = useCopyWithToast(
    t(($) => $.trigger_row.url_copied),
    t(($) => $.trigger_row.url_copy_failed),
    1500,
  )
  const isRevealed = revealedUrl === url
  const show = t(($) => $.trigger_row.show_url)
  const buttons = size === 'md' ? ({ size: 'icon-sm', variant: 'outline' } as const) : ({ size: 'icon-xs' } as const)
  const textClass = cn(
    'min-w-0 flex-1 truncate text-left font-mono text-muted-foreground',
    size === 'md' ? 'text-label font-normal' : 'text-caption',
  )
  return (
    <div className="flex min-w-0 items-center gap-1">
      {isRevealed ? (
        <span className={cn(textClass, 'wrap-anywhere whitespace-normal select-text')}>{url}</span>
      ) : (
        <TooltipHint label={show}>
          <button
            type="button"
            aria-label={t(($) => $.trigger_row.hidden_url_aria)}
            className={cn(textClass, 'cursor-pointer rounded-xs hover:text-foreground')}
            onClick={() => setRevealedUrl(url)}
          >
            {maskAutopilotWebhookUrl(url)}
          </button>
        </TooltipHint>
      )}
      <IconButton
        {...buttons}
        label={isRevealed ? t(($) => $.trigger_row.hide_url) : show}
        onClick={() => setRevealedUrl(isRevealed ? undefined : url)}
      >
        {isRevealed ? <EyeOff /> : <Eye />}
      </IconButton>
      <IconButton {...buttons} label={t(($) => $.trigger_row.copy_url)} onClick={() => void (url && copy(url))}>
        <CopyCheckIcon copied={copied} />
      </IconButton>
      {actions}
    </div>
  )
}
