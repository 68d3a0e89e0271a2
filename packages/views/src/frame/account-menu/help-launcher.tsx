import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { BookOpen, CircleQuestionMark, History, MessageSquareText, MessagesSquare } from 'lucide-react'
import { useModalStore } from '../../modals/modal-store.ts'
import { RAIL_ICON_BUTTON_CLASS } from '../rail/rail-styles.ts'
import { OutsideItem } from './outside-item.tsx'
import { useOutsideLinks } from '../../navigation/outside-links.ts'

// placeholder: what is new, and the public repository with its stars
export function HelpLauncher() {
  const { t } = useT('layout')
  const links = useOutsideLinks()
  const version = useConfigStore((state) => state.serverVersion)
  const label = t(($) => $.help.trigger)
  return (
    <DropdownMenu>
      <TooltipHint label={label} side="right">
        <DropdownMenuTrigger aria-label={label} className={RAIL_ICON_BUTTON_CLASS}>
          <CircleQuestionMark />
        </DropdownMenuTrigger>
      </TooltipHint>
      <DropdownMenuContent side="right" align="end" sideOffset={8} className="max-w-56 min-w-40">
        <OutsideItem icon={BookOpen} label={t(($) => $.help.docs)} address={links.docs} />
        <OutsideItem icon={History} label={t(($) => $.help.changelog)} address={links.changelog} />
        <OutsideItem icon={MessagesSquare} label={t(($) => $.help.discord)} address={links.community} />
        <DropdownMenuItem onClick={() => useModalStore.getState().open('feedback')}>
          <MessageSquareText />
          {t(($) => $.help.feedback)}
        </DropdownMenuItem>
        {version && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuLabel className="font-normal wrap-anywhere">
              {t(($) => $.help.server_version, { version })}
            </DropdownMenuLabel>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
