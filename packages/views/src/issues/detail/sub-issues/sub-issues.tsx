import type { Issue } from '@quorvel/core/types/issue.ts'

// placeholder: the issue's parts
export const SubIssues = (_props: { issue: Issue }) => null
