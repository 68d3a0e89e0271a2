import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { mcpTransportLabel } from '@quorvel/core/tool-servers/server-document.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Tooltip, TooltipContent, TooltipTrigger } from '@quorvel/ui/components/tooltip.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import {
  Check,
  Globe,
  Pencil,
  Server,
  SlidersHorizontal,
  SquareTerminal,
  Trash2,
  X,
  type LucideIcon,
} from 'lucide-react'
import { useId, type ReactNode } from 'react'

// Has no prototype, because servers can report any transport name, such as "constructor".
const ICONS = Object.assign(Object.create(null) as Record<string, LucideIcon | undefined>, {
  stdio: SquareTerminal,
  local: SquareTerminal,
  http: Globe,
  remote: Globe,
  'streamable-http': Globe,
})

export function McpTransportIcon({ transport }: { transport: string }) {
  const Icon = ICONS[transport.trim().toLowerCase()] ?? Server
  const label = mcpTransportLabel(transport)
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          // Focusable because the transport's name is only in the tooltip.
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
          <span role="img" aria-label={label} tabIndex={0} className="flex-none rounded-xs text-muted-foreground" />
        }
      >
        <Icon size={16} aria-hidden />
      </TooltipTrigger>
      <TooltipContent>{label}</TooltipContent>
    </Tooltip>
  )
}

interface McpRemoveButtonProps {
  ariaLabel: string
  tooltipLabel: string
  disabled?: boolean
  onClick: () => void
}

export const McpRemoveButton = ({ ariaLabel, tooltipLabel, disabled = false, onClick }: McpRemoveButtonProps) => (
  <RowAction
    ariaLabel={ariaLabel}
    tooltipLabel={tooltipLabel}
    disabled={disabled}
    className="text-muted-foreground hover:bg-destructive-wash hover:text-destructive"
    onClick={onClick}
  >
    <Trash2 />
  </RowAction>
)

interface RowActionProps extends McpRemoveButtonProps {
  className?: string
  children: ReactNode
}

/** The tooltip is short, and the accessible name also says which server. */
const RowAction = ({ ariaLabel, tooltipLabel, disabled = false, className, onClick, children }: RowActionProps) => (
  <Tooltip>
    <TooltipTrigger
      render={
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={ariaLabel}
          disabled={disabled}
          className={className ?? 'text-muted-foreground'}
          onClick={onClick}
        />
      }
    >
      {children}
    </TooltipTrigger>
    <TooltipContent>{tooltipLabel}</TooltipContent>
  </Tooltip>
)

export interface McpRenameState {
  draft: string
  /** The error message, or an empty text. */
  error: string
  /** Whether the new name is being saved. */
  pending: boolean
  onChange: (draft: string) => void
  onCancel: () => void
  onSubmit: () => void
}

/** The names of the actions. Those that end in "Aria" are followed by the name of the server. */
export interface McpServerRowLabels {
  rename: string
  renameAria: string
  renameSave: string
  renameCancel: string
  configure: string
  configureAria: string
  remove: string
  removeAria: string
}

export interface McpServerRowProps {
  name: string
  transport: string
  /** The server's status, shown after its name. */
  status?: ReactNode
  /** Further details, shown after the transport. */
  meta?: string
  canManage: boolean
  actionsDisabled?: boolean
  /** State of the inline rename. Set only while this server is being renamed. */
  rename?: McpRenameState | undefined
  labels: McpServerRowLabels
  onRenameStart: () => void
  onConfigure: () => void
  onRemove: () => void
}

/** An editable row for a tool server. Saving is up to the caller. */
export function McpServerRow({
  name,
  transport,
  status,
  meta,
  canManage,
  actionsDisabled = false,
  rename,
  labels,
  onRenameStart,
  onConfigure,
  onRemove,
}: McpServerRowProps) {
  return (
    <div className="flex min-h-14 items-center gap-3 py-2 pr-2 pl-3.5">
      <McpTransportIcon transport={transport} />
      <div className="min-w-0 flex-1">
        <div className="flex min-w-0 items-center gap-2">
          {rename ? (
            <RenameForm rename={rename} labels={labels} />
          ) : (
            <span className="truncate font-medium">{name}</span>
          )}
          {status}
        </div>
        <div className="truncate text-caption text-muted-foreground">
          {mcpTransportLabel(transport)}
          {meta && ` · ${meta}`}
        </div>
      </div>
      {canManage && !rename && (
        <div className="flex flex-none items-center gap-0.5">
          <RowAction
            ariaLabel={`${labels.renameAria} ${name}`}
            tooltipLabel={labels.rename}
            disabled={actionsDisabled}
            onClick={onRenameStart}
          >
            <Pencil />
          </RowAction>
          <RowAction
            ariaLabel={`${labels.configureAria} ${name}`}
            tooltipLabel={labels.configure}
            disabled={actionsDisabled}
            onClick={onConfigure}
          >
            <SlidersHorizontal />
          </RowAction>
          <span aria-hidden className="mx-1 h-4 w-px bg-border" />
          <McpRemoveButton
            ariaLabel={`${labels.removeAria} ${name}`}
            tooltipLabel={labels.remove}
            disabled={actionsDisabled}
            onClick={onRemove}
          />
        </div>
      )}
    </div>
  )
}

function RenameForm({ rename, labels }: { rename: McpRenameState; labels: McpServerRowLabels }) {
  const errorId = useId()
  const { draft, error, pending, onChange, onCancel, onSubmit } = rename
  return (
    <form
      className="min-w-0 flex-1"
      onSubmit={(event) => {
        event.preventDefault()
        onSubmit()
      }}
    >
      <div className="flex items-center gap-1">
        <Input
          ref={focusOnMount}
          value={draft}
          readOnly={pending}
          autoComplete="off"
          spellCheck={false}
          aria-label={labels.renameAria}
          aria-invalid={error ? true : undefined}
          aria-describedby={error ? errorId : undefined}
          className="h-(--button-height-sm) max-w-72"
          onValueChange={onChange}
          onKeyDown={(event) => {
            if (event.key !== 'Escape' || isImeComposing(event.nativeEvent)) return
            // Keeps Escape from closing a surrounding dialog.
            event.preventDefault()
            event.stopPropagation()
            onCancel()
          }}
        />
        <IconButton type="submit" label={labels.renameSave} loading={pending}>
          {!pending && <Check />}
        </IconButton>
        <IconButton label={labels.renameCancel} disabled={pending} onClick={onCancel}>
          <X />
        </IconButton>
      </div>
      <FieldError id={errorId} className="mt-1">
        {error}
      </FieldError>
    </form>
  )
}
