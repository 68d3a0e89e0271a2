/*
 * Shows the access scope of a runtime as a small icon, with a member count if it is shared with
 * selected members. Read-only rows get a plain mark with a tooltip, editable ones a menu with the
 * same look. Both take their texts from one hook, so they describe a scope in the same way. In the
 * menu, a simple scope is applied at once, whereas choosing members leads on to a picker.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { RUNTIME_ACCESS_SCOPES, runtimeAccessScope } from '@quorvel/core/runtimes/runtime-access.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Tooltip, TooltipContent, TooltipTrigger } from '@quorvel/ui/components/tooltip.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { useRef, useState } from 'react'
import { MemberPickerPopover } from '../access/member-picker.tsx'
import { SCOPE_ICONS } from '../access/scope-icons.ts'
import { useRuntimeAccess } from '../access/use-runtime-access.tsx'

const mark = 'flex h-5 flex-none items-center gap-1 rounded-xs px-1 text-caption text-muted-foreground tabular-nums'

/**
 * `label` is the visible wording, with the number of members if the scope is `members`. `name`
 * puts the section title in front of it for screen readers, because the icon alone says nothing to
 * them.
 */
function useAccessLabels(runtime: AgentRuntime) {
  const { t } = useT('runtimes')
  const scope = runtimeAccessScope(runtime)
  // A runtime without a `shared_with` list counts as shared with 0 members.
  const count = runtime.shared_with?.length ?? 0
  const label =
    scope === 'members'
      ? t(($) => $.detail.visibility_members_count, { count })
      : t(($) => $.detail.visibility_label[scope])
  return { t, scope, count, label, name: `${t(($) => $.detail.diagnostics_visibility)}: ${label}` }
}

/** Shows who may use a runtime. The owner can change it. */
export const RuntimeListVisibility = ({ runtime, canEdit }: { runtime: AgentRuntime; canEdit: boolean }) =>
  canEdit ? <VisibilityMenu runtime={runtime} /> : <VisibilityMark runtime={runtime} />

function VisibilityMark({ runtime }: { runtime: AgentRuntime }) {
  const { t, scope, count, label, name } = useAccessLabels(runtime)
  const Icon = SCOPE_ICONS[scope]
  return (
    <TooltipHint label={`${label} · ${t(($) => $.detail.visibility_hint_readonly[scope])}`}>
      <span role="img" aria-label={name} className={mark}>
        <Icon size={14} aria-hidden />
        {scope === 'members' && count}
      </span>
    </TooltipHint>
  )
}

function VisibilityMenu({ runtime }: { runtime: AgentRuntime }) {
  const { t, scope, count, label, name } = useAccessLabels(runtime)
  // Holds the changes and also supplies `revokeDialog`, which has to be rendered below for the
  // dialog to appear.
  const access = useRuntimeAccess(runtime)
  const [isMenuOpen, setMenuOpen] = useState(false)
  const [isPicking, setPicking] = useState(false)
  // Only records that the tooltip wants to be open. It is actually shown while both the menu and
  // the picker are closed, so it doesn't cover them.
  const [isHinting, setHinting] = useState(false)
  // Anchors the member picker to the button, which stays in place when the menu item that opened
  // the picker is gone.
  const trigger = useRef<HTMLButtonElement>(null)
  const Icon = SCOPE_ICONS[scope]
  // The wrapper encloses the menu, the picker and the dialog because React events bubble through
  // the component tree, even out of content rendered in a portal. A click in any of them would
  // otherwise reach the row.
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- using the menu must not open the row
    <span className="flex-none" onClick={stopPropagation} onAuxClick={stopPropagation}>
      <DropdownMenu open={isMenuOpen} onOpenChange={setMenuOpen}>
        <Tooltip open={isHinting && !isMenuOpen && !isPicking} onOpenChange={setHinting}>
          <TooltipTrigger
            render={
              <DropdownMenuTrigger ref={trigger} aria-label={name} className={`${mark} hover:bg-accent`}>
                <Icon size={14} aria-hidden />
                {scope === 'members' && count}
              </DropdownMenuTrigger>
            }
          />
          <TooltipContent>{`${label} · ${t(($) => $.detail.visibility_hint[scope])}`}</TooltipContent>
        </Tooltip>
        <DropdownMenuContent align="end" className="min-w-52">
          {RUNTIME_ACCESS_SCOPES.map((choice) => {
            const ChoiceIcon = SCOPE_ICONS[choice]
            return (
              <DropdownMenuItem
                key={choice}
                current={choice === scope}
                disabled={access.disabled}
                onClick={() => {
                  // Choosing members opens the picker even if that scope is already set, so the
                  // selection can be changed. Choosing any other current scope again does nothing.
                  if (choice === 'members') setPicking(true)
                  else if (choice !== scope) access.apply(choice)
                }}
              >
                <ChoiceIcon />
                {t(($) => $.detail.visibility_label[choice])}
                {choice === 'members' && '…'}
              </DropdownMenuItem>
            )
          })}
        </DropdownMenuContent>
      </DropdownMenu>
      <MemberPickerPopover access={access} anchor={trigger} open={isPicking} onOpenChange={setPicking} />
      {access.revokeDialog}
    </span>
  )
}
