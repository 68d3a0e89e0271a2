import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { popupSurface } from '@quorvel/ui/lib/popup.ts'
import { Archive } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'

// As the bar gets narrower, it first hides the shortcuts and the labels of the issue's fields, then the labels of the notification's
// actions.
const nameClass = '@max-[32rem]/inbox-bar:sr-only'
const arrives = 'animate-in duration-150 fade-in-0 motion-reduce:animate-none'

interface InboxBarProps {
  /** True if the notification has left the inbox. The bar then shows its state instead of its actions. */
  settled?: boolean
  children: ReactNode
}

/** The group of controls that floats above the comment box of an open notification. */
export const InboxBar = ({ settled = false, children }: InboxBarProps) => {
  const { t } = useT('inbox')
  return (
    <div
      role={settled ? 'status' : 'toolbar'}
      aria-label={settled ? undefined : t(($) => $.filters.group_notification)}
      data-inbox-bar={settled ? 'settled' : 'open'}
      className={cn(popupSurface, arrives, 'max-w-full min-w-0 rounded-menu p-1 slide-in-from-bottom-2')}
    >
      <div key={settled ? 'settled' : 'open'} className={cn(arrives, 'flex min-w-0 items-center gap-0.5')}>
        {children}
      </div>
    </div>
  )
}

export const InboxBarKeycaps = ({ action }: { action: ShortcutActionId }) => (
  <ActionShortcutKeycaps action={action} className="@max-[40rem]/inbox-bar:hidden" />
)

interface InboxBarStatusProps {
  icon: ReactNode
  label: string
  hint?: string
}

/** Shows the state of a notification that has left the inbox, with an explanation in the tooltip. */
export const InboxBarStatus = ({ icon, label, hint }: InboxBarStatusProps) => (
  <TooltipHint label={hint ?? label} side="top">
    <span className="flex min-w-0 items-center gap-1.5 px-2 text-label text-muted-foreground [&>svg]:size-4 [&>svg]:flex-none">
      {icon}
      <span className={cn('truncate', nameClass)}>{label}</span>
      {hint && <span className="sr-only">{hint}</span>}
    </span>
  </TooltipHint>
)

interface InboxBarButtonProps extends Omit<ButtonProps, 'size' | 'children'> {
  icon: ReactNode
  label: string
  /** Shown on the button. The caller must handle the shortcut itself. */
  shortcut?: ShortcutActionId
}

export const InboxBarButton = ({
  icon,
  label,
  shortcut,
  variant = 'ghost',
  className,
  ...props
}: InboxBarButtonProps) => (
  <TooltipHint label={label} shortcut={shortcut && <ActionShortcutKeycaps action={shortcut} />} side="top">
    <Button size="sm" variant={variant} aria-label={label} className={cn('min-w-0', className)} {...props}>
      {icon}
      <span className={cn('truncate', nameClass)}>{label}</span>
      {shortcut && <InboxBarKeycaps action={shortcut} />}
    </Button>
  </TooltipHint>
)

/** The most common action for a notification, therefore styled as the primary button. */
export function InboxArchiveButton({ onClick }: { onClick: () => void }) {
  const { t } = useT('inbox')
  return (
    <InboxBarButton
      icon={<Archive />}
      label={t(($) => $.context_menu.archive)}
      shortcut="archiveInboxItem"
      variant="default"
      onClick={onClick}
    />
  )
}

/** Separates the issue's actions from those of the notification. */
export const InboxBarSeparator = () => <span aria-hidden className="mx-1 h-4 w-px flex-none bg-border" />

export const InboxOpenBar = ({ issueActions, children }: { issueActions: ReactNode; children: ReactNode }) => (
  <InboxBar>
    {issueActions && (
      <>
        {issueActions}
        <InboxBarSeparator />
      </>
    )}
    {children}
  </InboxBar>
)
