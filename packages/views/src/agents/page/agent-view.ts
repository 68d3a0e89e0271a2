/** Under which the agent page keeps the widths of its body and its properties panel. */
export const AGENT_DETAIL_LAYOUT_ID = 'quorvel_agent_detail_layout'

/** Tabs of the agent page as older links name them. */
const retiredTabs = new Map([
  ['settings', 'general'],
  ['capabilities', 'skills'],
])

/** What an address asks the agent page to open: a section of its settings, or its work. */
export function viewFromParams(params: URLSearchParams): string | undefined {
  const tab = params.get('tab')
  return params.get('view') ?? (tab === null ? undefined : (retiredTabs.get(tab) ?? tab))
}
