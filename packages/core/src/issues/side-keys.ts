export const subscribedIssueKeys = { all: (ws: string) => ['subscribed-issues', ws] as const }
export const issueUnreadKeys = { all: (ws: string) => ['issue-unread', ws] as const }
/** Saved issue views, and the view bar's own documents per scope. */
export const issueViewKeys = { all: (ws: string) => ['issue-views', ws] as const }
export const issueViewPrefKeys = { all: (ws: string) => ['issue-view-preferences', ws] as const }
