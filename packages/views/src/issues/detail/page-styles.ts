/** Where the person's division between an issue and its sidebar is kept. */
export const ISSUE_LAYOUT_ID = 'quorvel_issue_detail_layout'

/** The column in which an issue is read and written. */
export const issueColumn = 'mx-auto flex w-full max-w-180 flex-col gap-3 px-6 pt-6'

export const issuePageTitle = 'text-title-lg text-pretty wrap-anywhere'
export const issuePeekTitle = 'text-title text-pretty wrap-anywhere'
