import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatStarCount, githubStarsOptions } from '@quorvel/core/repository/repository-stars.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import {
  ArrowUpRight,
  BookOpen,
  CircleQuestionMark,
  History,
  Megaphone,
  MessageSquareText,
  MessagesSquare,
  Star,
} from 'lucide-react'
import { useState } from 'react'
import { useModalStore } from '../../modals/modal-store.ts'
import { GithubIcon } from '../../projects/fields/repository-icon.tsx'
import { openRepositoryToStar } from '../../whats-new/open-repository-to-star.ts'
import { versionLabel } from '../../whats-new/releases.ts'
import { useWhatsNewMenuPanel, WhatsNewMenuPanel } from '../../whats-new/whats-new-menu-panel.tsx'
import { RAIL_ICON_BUTTON_CLASS } from '../rail/rail-styles.ts'
import { OutsideItem } from './outside-item.tsx'
import { useOutsideLinks } from '../../navigation/outside-links.ts'

/** The help menu, with links to the documentation, the news and the feedback form. */
export function HelpLauncher() {
  const { t } = useT('layout')
  const links = useOutsideLinks()
  const version = useConfigStore((state) => state.serverVersion)
  const label = t(($) => $.help.trigger)
  const [trigger, setTrigger] = useState<Element | null>(null)
  const news = useWhatsNewMenuPanel()
  return (
    <>
      <DropdownMenu>
        <TooltipHint label={label} side="right">
          <DropdownMenuTrigger ref={setTrigger} aria-label={label} className={RAIL_ICON_BUTTON_CLASS}>
            <CircleQuestionMark />
          </DropdownMenuTrigger>
        </TooltipHint>
        <DropdownMenuContent side="right" align="end" sideOffset={8} className="max-w-56 min-w-40">
          <OutsideItem icon={BookOpen} label={t(($) => $.help.docs)} address={links.docs} />
          {news.available && (
            <DropdownMenuItem onClick={news.show}>
              <Megaphone />
              <span className="flex-1">{t(($) => $.whats_new.trigger)}</span>
              {news.newestUnread && (
                <Badge variant="brand" data-slot="whats-new-tag">
                  {versionLabel(news.newestUnread)}
                </Badge>
              )}
            </DropdownMenuItem>
          )}
          <OutsideItem icon={History} label={t(($) => $.help.changelog)} address={links.changelog} />
          <OutsideItem icon={MessagesSquare} label={t(($) => $.help.discord)} address={links.community} />
          <RepositoryItem />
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
      <WhatsNewMenuPanel panel={news} anchor={trigger} />
    </>
  )
}

/**
 * Links to the repository and shows its number of stars. Only mounted while the menu is open, so that the stars aren't
 * requested earlier.
 */
function RepositoryItem() {
  const { t } = useT('layout')
  const repositoryUrl = useConfigStore((state) => state.repositoryUrl)
  const { data: stars } = useQuery(githubStarsOptions(useConfigStore((state) => state.repositoryStarsUrl)))
  return (
    <DropdownMenuItem onClick={() => openRepositoryToStar(repositoryUrl)}>
      <GithubIcon />
      <span className="flex-1">{t(($) => $.help.star_on_github)}</span>
      {typeof stars === 'number' ? (
        <span className="flex items-center gap-1 text-caption text-muted-foreground tabular-nums">
          <Star className="size-3" />
          {formatStarCount(stars)}
        </span>
      ) : (
        <ArrowUpRight size={14} />
      )}
    </DropdownMenuItem>
  )
}
