import { docsLocalePrefix } from '../../navigation/outside-links.ts'

/** The documentation pages that introduce a feature. */
export type FeatureDocs =
  | 'projects'
  | 'agents'
  | 'squads'
  | 'daemon-runtimes'
  | 'skills'
  | 'autopilots'
  | 'issue-wakeups'

/** Returns the path of a documentation page on the server's web site. */
export const featureDocsHref = (docs: FeatureDocs, language: string): string =>
  `/docs${docsLocalePrefix(language)}/${docs}`
