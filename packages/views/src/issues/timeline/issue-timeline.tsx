export interface IssueTimelineProps {
  issueId: string
  /** What scrolls around the timeline, once it is there. */
  scroller: HTMLElement | null
  /** The comment that the page was opened for. */
  highlightCommentId?: string | undefined
}

/**
 * What has happened to an issue, and at its end the place to write. It fills what the page leaves of its height, so that the composer can
 * stay at the lower edge (`sticky bottom-0 mt-auto`).
 */
// placeholder: comments, activity and runs, with the composer
export const IssueTimeline = (_props: IssueTimelineProps) => null
