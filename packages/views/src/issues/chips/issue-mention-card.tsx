import { IssueHoverCard } from './issue-hover-card.tsx'
import { IssueMentionLink, type IssueMentionLinkProps } from './issue-mention-link.tsx'

/** An issue mentioned in a text: a link to the issue, with a card on hover. */
export const IssueMentionCard = (mention: IssueMentionLinkProps) => (
  <IssueHoverCard {...mention}>
    <IssueMentionLink {...mention} />
  </IssueHoverCard>
)
