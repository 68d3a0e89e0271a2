import type { IssueViewProps } from '../../utils/view/issue-view-props.ts'

/** Issues as rows, in sections by status. */
// placeholder: the rows themselves, until the first version of them is there
export const ListView = (_props: IssueViewProps) => null
