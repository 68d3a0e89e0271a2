import type { Issue } from '../../types/issue.ts'

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i

/** Tells a UUID from an identifier such as QRV-123. URLs can contain either. */
export const isIssueUuid = (value: string): boolean => UUID.test(value)

/** The URL segment for an issue. */
export const issueRouteRef = ({ id, identifier }: Pick<Issue, 'id'> & Partial<Pick<Issue, 'identifier'>>): string =>
  identifier || id
