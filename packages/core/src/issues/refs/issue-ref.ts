import type { Issue } from '../../types/issue.ts'

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i

/** Tells an issue's UUID from its identifier (QRV-123): an address may have either. */
export const isIssueUuid = (value: string): boolean => UUID.test(value)

/** The segment that a link to an issue carries. */
export const issueRouteRef = ({ id, identifier }: Pick<Issue, 'id'> & Partial<Pick<Issue, 'identifier'>>): string =>
  identifier || id
