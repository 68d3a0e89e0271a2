import { NO_PROJECT_SIDEBAR_SOURCE, projectSidebarSource } from '@quorvel/core/issues/keys.ts'

interface OpenIssueFacts {
  /** False if the open page has a pin. Then only the pin is highlighted. */
  plainRowsLit: boolean
  issueId: string | null
  /** Undefined until its record is cached, null for an issue without a project. */
  projectId: string | null | undefined
  /** The list in which the issue was clicked. */
  clickedList: string | null
  /** The row of the issue's project, if the panel shows it. */
  homeSource: string | null
  /** The keys of all expanded rows. */
  expanded: readonly string[]
  /** The lists that show the issue now. */
  shownIn: readonly string[]
  /** All lists of the panel, from top to bottom. */
  listOrder: readonly string[]
}

export interface LitRow {
  /** The list in which the open issue is highlighted. */
  litSource: string | null
  /** The collapsed row that contains the open issue. */
  locatedSource: string | null
  /** Whether the row "All issues" is highlighted, because no other row contains the open issue. */
  issueInAllIssues: boolean
}

/** Decides which row of the work panel is highlighted for the open issue. */
export function findLitRow(facts: OpenIssueFacts): LitRow {
  const { plainRowsLit, issueId, projectId, clickedList, homeSource, expanded, shownIn, listOrder } = facts
  if (!plainRowsLit) return { litSource: null, locatedSource: null, issueInAllIssues: false }
  const isHomeExpanded = homeSource !== null && expanded.includes(homeSource)
  const find = () => {
    if (issueId === null) return null
    // An expanded home row may not have loaded the issue yet.
    if (clickedList !== null && (shownIn.includes(clickedList) || (isHomeExpanded && clickedList === homeSource)))
      return clickedList
    if (isHomeExpanded) return homeSource
    return listOrder.find((source) => shownIn.includes(source)) ?? null
  }
  const litSource = find()
  const locatedSource = litSource === null ? homeSource : null
  return { litSource, locatedSource, issueInAllIssues: projectId === null && litSource === null && !locatedSource }
}

/** The row under which the panel would list the issue, or null if it doesn't show that row. */
export function homeSourceOf(
  projectId: string | null | undefined,
  shown: { projectSources: readonly string[]; noProject: boolean },
): string | null {
  if (projectId === undefined) return null
  if (projectId === null) return shown.noProject ? NO_PROJECT_SIDEBAR_SOURCE : null
  return shown.projectSources.find((source) => source === projectSidebarSource(projectId)) ?? null
}
