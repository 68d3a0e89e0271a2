import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { createContext, use, type KeyboardEvent, type MouseEvent, type ReactNode, type SyntheticEvent } from 'react'
import { resolveClickIntent, type ClickIntent } from '../navigation/click-intent.ts'
import { useIntentNavigate } from '../navigation/use-intent-navigate.ts'

const PROFILE_LINK_CONTROL_SELECTOR = 'button, [role=button], [role=option], [role^=menuitem]'

const isInControl = ({ currentTarget }: SyntheticEvent): boolean =>
  currentTarget.parentElement?.closest(PROFILE_LINK_CONTROL_SELECTOR) != null

const HasProfileLinks = createContext(true)

/** Leaves out the links of all avatars for guests, who can't open the pages of people and agents. */
export function ActorProfileLinks({ children }: { children: ReactNode }) {
  const isGuest = useIsGuest(useWorkspaceId())
  return <HasProfileLinks value={!isGuest}>{children}</HasProfileLinks>
}

/**
 * Makes an avatar open its actor's page when it is clicked. It isn't an `a` element, because avatars also appear in
 * menus, options and buttons. There it does nothing, so that the surrounding control handles the click.
 */
export function ActorAvatarProfileLink({ href, children }: { href: string; children: ReactNode }) {
  const navigate = useIntentNavigate()
  if (!use(HasProfileLinks)) return children

  const open = (event: SyntheticEvent, intent: ClickIntent) => {
    if (isInControl(event)) return
    event.preventDefault()
    event.stopPropagation()
    navigate(href, intent)
  }
  return (
    <span
      role="link"
      tabIndex={-1}
      className="inline-flex cursor-pointer rounded-full align-middle outline-none"
      onClick={(event: MouseEvent) => open(event, resolveClickIntent(event))}
      onAuxClick={(event: MouseEvent) => {
        if (event.button === 1 && !event.defaultPrevented) open(event, 'background-tab')
      }}
      onKeyDown={(event: KeyboardEvent) => {
        if (event.key === 'Enter' || event.key === ' ') open(event, 'push')
      }}
    >
      {children}
    </span>
  )
}
