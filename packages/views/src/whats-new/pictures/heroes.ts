/*
 * Pairs each illustration with a background and exports the pairs as constants, which `HeroFrame`
 * draws. The pictures' code stays out of the initial load: a constant holds a lazy component, and
 * the module behind it is imported when that component first renders.
 */
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import type { ComponentType } from 'react'

/** Backgrounds of the illustrations. Only `brand` follows the theme. */
export const GROUNDS = {
  brand: { color: 'var(--brand)', dots: 'rgb(255 255 255 / 22%)' },
  orange: { color: '#ff6a2b', dots: 'rgb(17 18 22 / 16%)' },
  lime: { color: '#d9f45e', dots: 'rgb(17 18 22 / 14%)' },
  ice: { color: '#c9d7ff', dots: 'rgb(17 18 22 / 12%)' },
} as const

export interface Hero {
  ground: keyof typeof GROUNDS
  Art: ComponentType
}

/** Loads a module of illustrations when the first of them is shown. */
function group<Name extends string>(load: () => Promise<Record<Name, ComponentType>>) {
  // `lazyComponent` is given a module-like object with a `default`, so the named export is moved
  // there. Pictures of one group each call `load`, but the module system evaluates an imported
  // module once and they share it.
  return (name: Name): ComponentType => lazyComponent(async () => ({ default: (await load())[name] }))
}

/**
 * `Name` is inferred from the module's exports, so a misspelled picture name does not compile.
 */
const ofChat = group(() => import('./chat-pictures.tsx'))
const ofInbox = group(() => import('./inbox-pictures.tsx'))
const ofIssues = group(() => import('./issue-pictures.tsx'))
const ofWorkspace = group(() => import('./workspace-pictures.tsx'))

/**
 * Created at module level so that `Art` keeps its identity; a new lazy component on each render
 * would remount the picture.
 */
export const THEMES_HERO: Hero = { ground: 'orange', Art: ofWorkspace('ThemesArt') }
export const ENVIRONMENTS_HERO: Hero = { ground: 'ice', Art: ofIssues('EnvironmentsArt') }
export const ANNOTATIONS_HERO: Hero = { ground: 'lime', Art: ofIssues('AnnotationsArt') }
export const SNOOZE_HERO: Hero = { ground: 'brand', Art: ofInbox('SnoozeArt') }
export const VOICE_HERO: Hero = { ground: 'orange', Art: ofIssues('VoiceArt') }
export const CHAT_WAKEUP_HERO: Hero = { ground: 'lime', Art: ofChat('ChatWakeupArt') }
export const CHAT_STEERING_HERO: Hero = { ground: 'orange', Art: ofChat('ChatSteeringArt') }
export const WEIXIN_HERO: Hero = { ground: 'ice', Art: ofChat('WeixinArt') }
export const PROJECT_FOLDERS_HERO: Hero = { ground: 'brand', Art: ofWorkspace('ProjectFoldersArt') }
export const INBOX_TABS_HERO: Hero = { ground: 'lime', Art: ofInbox('InboxTabsArt') }
export const PROJECT_OVERVIEW_HERO: Hero = { ground: 'ice', Art: ofWorkspace('ProjectOverviewArt') }
export const INBOX_TRIAGE_HERO: Hero = { ground: 'orange', Art: ofInbox('InboxTriageArt') }
export const QUICK_SWITCH_HERO: Hero = { ground: 'lime', Art: ofIssues('QuickSwitchArt') }
