/*
 * Shows who may use a runtime, either as a row of scope buttons that change it or as a read-only
 * label. The editor gets its state and actions from useRuntimeAccess and keeps just one piece of
 * state itself, whether the member picker is open. Pressing a scope applies it at once, except for
 * "members", which opens the picker, whose save then goes through the same access object. The
 * editor must also render the hook's revokeDialog, since a change that takes access from others is
 * completed there.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import {
  RUNTIME_ACCESS_SCOPES,
  runtimeAccessScope,
  type RuntimeAccessScope,
} from '@quorvel/core/runtimes/runtime-access.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { AvatarGroup } from '@quorvel/ui/components/avatar-group.tsx'
import { SegmentIndicator } from '@quorvel/ui/components/segment-indicator.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useMemo, useRef, useState } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { MemberPickerPopover } from './member-picker.tsx'
import { SCOPE_ICONS } from './scope-icons.ts'
import { useRuntimeAccess } from './use-runtime-access.tsx'

interface ScopeButtonProps {
  scope: RuntimeAccessScope
  active: boolean
  disabled: boolean
  onPress: () => void
}

/**
 * The pressed state drives more than accessibility: the aria-pressed styles also give the active
 * button the anchor name --chosen. The group around the buttons limits that name with
 * anchor-scope, so several editors on one page do not pick up each other's button.
 */
function ScopeButton({ scope, active, disabled, onPress }: ScopeButtonProps) {
  const { t } = useT('runtimes')
  const Icon = SCOPE_ICONS[scope]
  return (
    <TooltipHint label={t(($) => $.detail.visibility_hint[scope])}>
      <button
        type="button"
        aria-pressed={active}
        disabled={disabled}
        onClick={onPress}
        className={cn(
          'flex h-7 min-w-0 flex-auto items-center justify-center gap-1 rounded-button-sm px-1 text-caption font-medium',
          'text-muted-foreground hover:text-foreground disabled:cursor-not-allowed disabled:opacity-50',
          'aria-pressed:text-foreground aria-pressed:[anchor-name:--chosen]',
        )}
      >
        <Icon size={14} aria-hidden className="flex-none" />
        <span className="truncate">{t(($) => $.detail.visibility_choice[scope])}</span>
      </button>
    </TooltipHint>
  )
}

/** Lets the owner choose who may use the runtime. A choice is saved immediately, except "members", which first opens the member picker. */
export function RuntimeAccessEditor({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const access = useRuntimeAccess(runtime)
  // The current scope is computed from the runtime prop, so a pressed button does not become
  // active until the runtime itself has changed. persisted holds the stored ids and recipients the
  // members found for them. If 3 ids are stored but the member list has not loaded, recipients is
  // empty and the row shows the count 3 instead of names.
  const { current, persisted, recipients, disabled, apply, revokeDialog } = access
  const [isPicking, setPicking] = useState(false)
  // The picker is anchored to the whole group because two controls open it: the "members" button
  // and the row that lists the recipients.
  const group = useRef<HTMLDivElement>(null)
  // Building a formatter is comparatively expensive, so it is kept until the locale changes. It
  // joins the names of all recipients, while the avatars stop at four: 6 recipients give 4 avatars
  // and 6 names, cut off by the available width.
  const list = useMemo(() => new Intl.ListFormat(locale, { type: 'conjunction', style: 'narrow' }), [locale])
  const pickMembers = () => !disabled && setPicking(true)
  return (
    <div className="flex flex-col gap-1 py-1">
      <div
        ref={group}
        role="group"
        aria-label={t(($) => $.detail.diagnostics_visibility)}
        className="relative isolate flex gap-0.5 rounded-button bg-muted p-0.5 [anchor-scope:--chosen]"
      >
        <SegmentIndicator />
        {RUNTIME_ACCESS_SCOPES.map((scope) => (
          <ScopeButton
            key={scope}
            scope={scope}
            active={scope === current}
            disabled={disabled}
            onPress={() => {
              // "members" opens the picker even when it is already the current scope, so that the
              // selection can be edited. Pressing another scope that is already current does
              // nothing, which avoids a needless request.
              if (scope === 'members') pickMembers()
              else if (scope !== current) apply(scope)
            }}
          />
        ))}
      </div>
      {current === 'members' && (
        <button
          type="button"
          disabled={disabled}
          onClick={pickMembers}
          className="-mx-2 flex min-h-8 items-center gap-2 rounded-sm px-2 text-left text-caption hover:bg-surface-hover disabled:opacity-50"
        >
          {recipients.length > 0 && (
            <AvatarGroup className="flex-none">
              {recipients.slice(0, 4).map(({ user_id, name }) => (
                <ActorMark key={user_id} actorType="member" actorId={user_id} name={name} size="xs" />
              ))}
            </AvatarGroup>
          )}
          <span className="min-w-0 flex-1 truncate">
            {recipients.length > 0
              ? list.format(recipients.map(({ name }) => name))
              : t(($) => $.detail.visibility_members_count, { count: persisted.length })}
          </span>
          <span className="flex-none text-muted-foreground">{t(($) => $.detail.visibility_members_edit)}</span>
        </button>
      )}
      <MemberPickerPopover access={access} anchor={group} open={isPicking} onOpenChange={setPicking} />
      {revokeDialog}
    </div>
  )
}

/** Shows who may use the runtime, for users who can't change it. */
export function RuntimeAccessReadout({ runtime }: { runtime: AgentRuntime }) {
  const { t } = useT('runtimes')
  // Derives the scope with the same function as the editor's hook, so both views agree. It needs
  // neither the member list nor the mutation, and it shows no names.
  const scope = runtimeAccessScope(runtime)
  const Icon = SCOPE_ICONS[scope]
  return (
    <TooltipHint label={t(($) => $.detail.visibility_hint_readonly[scope])}>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard reaches its tooltip */}
      <div tabIndex={0} className="flex min-h-8 w-fit items-center gap-1.5 text-caption">
        <Icon size={14} aria-hidden className="text-muted-foreground" />
        {t(($) => $.detail.visibility_label[scope])}
      </div>
    </TooltipHint>
  )
}
