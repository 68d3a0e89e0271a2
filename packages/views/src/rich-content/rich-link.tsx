/*
 * Decides whether a link in a text becomes a skill, a mention, a chip for a page or an ordinary
 * anchor. `RichLink` handles the app's own schemes first, then rules out attachments, and finally
 * asks `unfurlableEntityLink` about plain URLs. RichLinksContext provides the workspace and origin
 * for this.
 */
import { isIssueIdentifier } from '@quorvel/ui/markdown/issue-identifiers.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { use, type ReactNode } from 'react'
import { parseWorkspaceEntityLink, type WorkspaceEntityLink } from '../navigation/workspace-entity-link.ts'
import { RichLinksContext } from './rich-links.ts'
import { IdentifierIssueMentionLink, RichMention } from './rich-mention.tsx'

interface RichLinkProps {
  href?: string | undefined
  title?: string | undefined
  children?: ReactNode
}

const childrenToLabel = (children: ReactNode): string =>
  Array.isArray(children) ? children.map(childrenToLabel).join('') : typeof children === 'string' ? children : ''

const isMentionHref = (href: string) => href.startsWith('mention://')

/**
 * Returns the page to which a plain URL leads, so that it can be shown as a chip. Links with a text of their own
 * and links to other workspaces stay links.
 */
function unfurlableEntityLink(
  href: string,
  children: ReactNode,
  slug: string | null,
  appOrigin: string,
): WorkspaceEntityLink | undefined {
  if (childrenToLabel(children).trim() !== href) return undefined
  const link = parseWorkspaceEntityLink(href, appOrigin)
  // An address without a workspace counts as belonging to the current one.
  return link && slug !== null && (link.slug ?? slug) === slug ? link : undefined
}

/** A link in a text. The text's container handles its clicks. */
export function RichLink({ href = '', title, children }: RichLinkProps) {
  const { slug, appOrigin, isAttachment } = use(RichLinksContext)
  if (href.startsWith('slash://skill/')) return <span className="slash-command">{children}</span>
  if (isMentionHref(href)) {
    const [, type = '', id = ''] = /^mention:\/\/(\w+)\/(.+)$/.exec(href) ?? []
    const isThing = type === 'issue' || type === 'project' || type === 'doc'
    if (isThing && id) return <RichMention type={type} id={id} label={childrenToLabel(children)} />
    return <span className="mention">{children}</span>
  }
  // Without an accepted address, the anchor has no `href` and can't be followed.
  const link = (
    <a href={isSafeAddress(href) && href ? href : undefined} title={title}>
      {children}
    </a>
  )
  const page = isAttachment(href) ? undefined : unfurlableEntityLink(href, children, slug, appOrigin)
  if (!page) return link
  if (page.kind === 'issue' && isIssueIdentifier(page.id))
    return <IdentifierIssueMentionLink identifier={page.id} fallback={link} />
  return <RichMention type={page.kind} id={page.id} label={null} />
}
