// placeholder: the issues opened last, which search and menus offer first
export function recordIssueVisit(_ws: string, _issueId: string): void {}
export function forgetRecentIssue(_ws: string, _issueId: string): void {}
