import type { NavigationActions } from './navigation-adapter.ts'

/** Where a click opens its target: in place, in a new foreground tab or in a background tab. */
export type ClickIntent = 'push' | 'foreground-tab' | 'background-tab'

type Click = Pick<MouseEvent, 'button' | 'metaKey' | 'ctrlKey' | 'shiftKey'>

/** The same modifier keys as in browsers, except that Shift alone opens no tab. */
export function resolveClickIntent({ button, metaKey, ctrlKey, shiftKey }: Click): ClickIntent {
  if (button === 1) return 'background-tab'
  if (!metaKey && !ctrlKey) return 'push'
  return shiftKey ? 'foreground-tab' : 'background-tab'
}

/** Navigates according to an intent. A window without tabs opens the web address in a new browser window instead. */
export function navigateWithIntent(
  navigation: NavigationActions,
  href: string,
  intent: ClickIntent,
  newTabTitle?: string,
): void {
  if (intent === 'push') navigation.push(href)
  else if (navigation.openInNewTab)
    navigation.openInNewTab(href, newTabTitle, { activate: intent === 'foreground-tab' })
  else window.open(navigation.getShareableUrl(href), '_blank', 'noopener,noreferrer')
}
