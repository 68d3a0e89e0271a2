/** The storage key for the width of the sidebar. */
export const ISSUE_LAYOUT_ID = 'quorvel_issue_detail_layout'

export const issueColumn = 'mx-auto flex w-full max-w-180 flex-col gap-3 px-6 pt-6'

export const issuePageTitle = 'text-title-lg text-pretty wrap-anywhere'
export const issuePeekTitle = 'text-title text-pretty wrap-anywhere'
