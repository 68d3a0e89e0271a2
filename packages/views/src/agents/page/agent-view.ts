/** The key under which the widths of the agent page's panels are stored. */
export const AGENT_DETAIL_LAYOUT_ID = 'quorvel_agent_detail_layout'

/** Maps tab names in older links to the current ones. */
const retiredTabs = new Map([
  ['settings', 'general'],
  ['capabilities', 'skills'],
])

/** Returns which dialog of the agent's page a URL refers to: a section of the settings, or the agent's work. */
export function viewFromParams(params: URLSearchParams): string | undefined {
  const tab = params.get('tab')
  return params.get('view') ?? (tab === null ? undefined : (retiredTabs.get(tab) ?? tab))
}
