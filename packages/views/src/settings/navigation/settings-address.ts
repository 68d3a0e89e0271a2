import { isChannelIntegration } from '@quorvel/core/channels/messaging-channels.ts'

/** Sections that have moved from the preferences to the appearance tab. Maps their old anchors to the new ones. */
const APPEARANCE_SECTIONS = new Map<string | undefined, string | undefined>([
  ['appearance', undefined],
  ['theme', 'mode'],
  ['style', 'theme'],
])

export interface SettingsLocation {
  tab: string
  /** The anchor of an element on the tab, or the name of one of the tab's views. */
  section?: string
  integration?: string
}

/** Whether the URL is the redirect after connecting an app. */
const isComposioCallback = (params: URLSearchParams): boolean =>
  params.has('connected') || params.get('error') === 'composio_connect_failed'

const isPersonalComposioCallback = (params: URLSearchParams): boolean =>
  isComposioCallback(params) && params.get('scope') !== 'team'

/**
 * Parses the URL of a settings page. Also supports removed tabs, because users have bookmarked them and the server still redirects to them.
 */
export function resolveSettingsLocation(params: URLSearchParams): SettingsLocation {
  const tab = params.get('tab') || 'profile'
  const section = params.get('section') || undefined
  const integration = params.get('integration') || undefined
  switch (tab) {
    case 'issue-statuses':
      return { tab: 'workflows' }
    case 'issue':
    case 'chat':
      return { tab: 'preferences', section: tab }
    case 'preferences':
      return APPEARANCE_SECTIONS.has(section)
        ? { tab: 'appearance', section: APPEARANCE_SECTIONS.get(section) }
        : { tab, section, integration }
    case 'labs':
      return { tab: 'workspace' }
    case 'github':
      return { tab: 'code', section }
    case 'repositories':
      return { tab: 'code', section: section ?? 'repositories' }
    case 'channels':
      return { tab, section }
    case 'accounts':
    case 'connected-accounts':
      return { tab: 'apps', section: 'accounts' }
    case 'apps':
      return { tab, section: isPersonalComposioCallback(params) ? 'accounts' : undefined }
    case 'integrations':
      if (isPersonalComposioCallback(params)) return { tab: 'apps', section: 'accounts' }
      if (isComposioCallback(params) || integration === 'composio') return { tab: 'apps' }
      if (integration === 'github') return { tab: 'code' }
      if (integration === 'vcs') return { tab: 'code', section: 'code-hosting' }
      return { tab: 'channels' }
    default:
      return isChannelIntegration(tab) ? { tab: 'channels' } : { tab, section, integration }
  }
}

/** Parameters that open something within a tab, such as one workflow. A link to the tab shows its first page. */
const PLACE_PARAMS = ['section', 'integration', 'scope', 'workflow', 'duplicate', 'template']

/** Returns the URL of a settings tab. Keeps unrelated query parameters, such as the result of connecting an app. */
export function settingsHref(
  pathname: string,
  searchParams: URLSearchParams,
  tab: string,
  { section, integration }: Omit<SettingsLocation, 'tab'> = {},
): string {
  const params = new URLSearchParams(searchParams)
  params.set('tab', tab)
  for (const name of PLACE_PARAMS) params.delete(name)
  if (section) params.set('section', section)
  if (integration) params.set('integration', integration)
  return `${pathname}?${params}`
}

/** Converts a link to a removed settings tab into the URL of the Apps page with the same content. */
export function movedAppsHref(appsPath: string, searchParams: URLSearchParams, section?: string): string {
  const params = new URLSearchParams()
  if (section) params.set('tab', section)
  for (const name of ['connected', 'error', 'reason']) {
    const value = searchParams.get(name)
    if (value) params.set(name, value)
  }
  return params.size > 0 ? `${appsPath}?${params}` : appsPath
}
