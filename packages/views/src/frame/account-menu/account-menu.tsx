import { useColorThemes } from '@quorvel/core/appearance/active-theme.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { useColourMode, type ColourMode } from '@quorvel/ui/colour-mode.tsx'
import { ActorAvatar, type ActorAvatarProps } from '@quorvel/ui/components/actor-avatar.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import {
  BookOpen,
  CircleUserRound,
  Globe,
  History,
  Keyboard,
  LogOut,
  MessagesSquare,
  Monitor,
  Moon,
  Palette,
  Sun,
  type LucideIcon,
} from 'lucide-react'
import { useSignOut } from '../../auth/sign-out-question.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { RAIL_ICON_BUTTON_CLASS } from '../rail/rail-styles.ts'
import { OutsideItem } from './outside-item.tsx'
import { useOutsideLinks } from '../../navigation/outside-links.ts'
import { SubmenuLabel } from './submenu-label.tsx'
import { useLanguageSwitch } from '../../settings/preferences/use-language-switch.ts'

function UserAvatar(props: Pick<ActorAvatarProps, 'size' | 'className'>) {
  const user = useAuthStore((state) => state.user)
  const name = user?.name ?? ''
  const initials = Array.from(name)[0]?.toUpperCase() ?? 'U'
  return <ActorAvatar name={name} initials={initials} avatarUrl={resolvePublicFileUrl(user?.avatar_url)} {...props} />
}

/** The menu of the signed-in user, with the profile, the theme, the language and signing out. */
export function AccountMenu() {
  const { t } = useT('layout')
  const user = useAuthStore((state) => state.user)
  const links = useOutsideLinks()
  const { signOut, question } = useSignOut()
  const label = t(($) => $.account.trigger)
  return (
    <>
      <DropdownMenu>
        <TooltipHint label={label} side="right">
          <DropdownMenuTrigger aria-label={label} className={cn(RAIL_ICON_BUTTON_CLASS, 'rounded-full')}>
            {/* The default background of initials has nearly the same colour as the rail. */}
            <UserAvatar size="md" className="bg-surface" />
          </DropdownMenuTrigger>
        </TooltipHint>
        <DropdownMenuContent side="right" align="end" sideOffset={8} className="w-64">
          <div className="flex items-center gap-2.5 px-2 py-1.5">
            <UserAvatar size="lg" />
            <div className="min-w-0">
              <div className="truncate text-label">{user?.name}</div>
              <div className="truncate text-caption text-muted-foreground">{user?.email}</div>
            </div>
          </div>
          <DropdownMenuSeparator />
          <DropdownMenuGroup>
            <SettingsItem tab="profile" icon={CircleUserRound} label={t(($) => $.account.profile)} />
            <ThemeMenu />
            <LanguageMenu />
            <SettingsItem tab="shortcuts" icon={Keyboard} label={t(($) => $.account.shortcuts)} />
          </DropdownMenuGroup>
          <DropdownMenuSeparator />
          <OutsideItem icon={BookOpen} label={t(($) => $.help.docs)} address={links.docs} />
          <OutsideItem icon={History} label={t(($) => $.help.changelog)} address={links.changelog} />
          <OutsideItem icon={MessagesSquare} label={t(($) => $.help.discord)} address={links.community} />
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={signOut}>
            <LogOut />
            {t(($) => $.sidebar.log_out)}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      {question}
    </>
  )
}

interface SettingsItemProps {
  tab: 'profile' | 'appearance' | 'shortcuts'
  label: string
  icon: LucideIcon
}

function SettingsItem({ tab, label, icon: Icon }: SettingsItemProps) {
  const paths = useWorkspacePaths()
  return (
    <DropdownMenuItem render={<AppLink href={`${paths.settings()}?tab=${tab}`} newTabTitle={label} />}>
      <Icon />
      {label}
    </DropdownMenuItem>
  )
}

/** Loaded on first use, because the previews need the styles of every theme. */
const ThemeChoices = lazyComponent(() => import('./theme-choices.tsx'))

const modes: { mode: ColourMode; icon: LucideIcon }[] = [
  { mode: 'light', icon: Sun },
  { mode: 'dark', icon: Moon },
  { mode: 'system', icon: Monitor },
]

function ThemeMenu() {
  const { t } = useT('layout')
  const { mode: current, setMode } = useColourMode()
  const { selected } = useColorThemes()
  const labelOf = useThemeLabel()
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>
        <Palette />
        <SubmenuLabel
          label={t(($) => $.account.theme)}
          value={
            <>
              {t(($) => $.account.themes[current])} <span aria-hidden>·</span> {labelOf(selected)}
            </>
          }
        />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="w-56">
        <DropdownMenuRadioGroup value={current} onValueChange={setMode}>
          <DropdownMenuLabel>{t(($) => $.account.mode)}</DropdownMenuLabel>
          {modes.map(({ mode, icon: Icon }) => (
            <DropdownMenuRadioItem key={mode} value={mode} closeOnClick>
              <Icon />
              {t(($) => $.account.themes[mode])}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
        <DropdownMenuSeparator />
        <ThemeChoices />
        <DropdownMenuSeparator />
        <SettingsItem tab="appearance" icon={Palette} label={t(($) => $.account.appearance_settings)} />
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}

function LanguageMenu() {
  const { t } = useT('layout')
  const { options, currentLocale, changeLanguage } = useLanguageSwitch()
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>
        <Globe />
        <SubmenuLabel
          label={t(($) => $.account.language)}
          value={options.find(({ value }) => value === currentLocale)?.label}
        />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="w-44">
        <DropdownMenuRadioGroup value={currentLocale} onValueChange={changeLanguage}>
          {options.map(({ value, label }) => (
            <DropdownMenuRadioItem key={value} value={value} lang={value} closeOnClick>
              {label}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}
