/*
 * Maps the page that a command has opened to the component listing its options. Pages for an issue
 * field all take a target and a query, so a table covers them; the remaining types each pass on a
 * different object and get their own case. The text typed so far goes down unchanged, and the note
 * about missing results is decided here without knowing what the page has rendered.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { PaletteNote } from '../shell/palette-list.tsx'
import type { PalettePage } from '../shell/palette-types.ts'
import {
  IssueAssigneePage,
  IssueDueDatePage,
  IssueParentPage,
  IssuePriorityPage,
  IssueProjectPage,
  IssueStatusPage,
} from './issue-field-pages.tsx'
import { IssueLabelsPage } from './issue-labels-page.tsx'
import { IssueQuickActionPage } from './issue-quick-action-page.tsx'
import { AgentAssignIssuePage, ChatProjectPage, ProjectStatusPage } from './object-pages.tsx'
import { ThemePage } from './theme-page.tsx'

/**
 * The keys must equal the page types, because the default case below indexes this table with the
 * type itself.
 */
const fieldPages = {
  'issue-status': IssueStatusPage,
  'issue-assignee': IssueAssigneePage,
  'issue-priority': IssuePriorityPage,
  'issue-labels': IssueLabelsPage,
  'issue-due-date': IssueDueDatePage,
  'issue-project': IssueProjectPage,
  'issue-parent': IssueParentPage,
}

interface PageViewProps {
  page: PalettePage
  query: string
}

/** Renders the palette page that a command has opened. */
export function PageView({ page, query }: PageViewProps) {
  const { t } = useT('search')
  // A query of spaces counts as empty, so a page without options then shows no note.
  return (
    <>
      <PageOptions page={page} query={query} />
      {query.trim() !== '' && (
        // Only visible if the page renders nothing, which only the page knows.
        <div className="hidden only:block">
          <PaletteNote>{t(($) => $.empty.no_results)}</PaletteNote>
        </div>
      )}
    </>
  )
}

function PageOptions({ page, query }: PageViewProps) {
  switch (page.type) {
    case 'issue-quick-action':
      return <IssueQuickActionPage issue={page.issue} query={query} />
    case 'theme':
      return <ThemePage query={query} />
    case 'project-status':
      return <ProjectStatusPage project={page.project} query={query} />
    case 'agent-assign-issue':
      return <AgentAssignIssuePage agent={page.agent} query={query} />
    case 'chat-project':
      return <ChatProjectPage session={page.session} changeProject={page.changeProject} query={query} />
    // The cases above have narrowed the page to the types in the table. A new page type needs a
    // case of its own or an entry there.
    default: {
      const Page = fieldPages[page.type]
      return <Page target={page.target} query={query} />
    }
  }
}
