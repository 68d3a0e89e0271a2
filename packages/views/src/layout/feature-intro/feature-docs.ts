import { docsLocalePrefix } from '../../navigation/outside-links.ts'

/** Pages of the documentation that introduce a feature. */
export type FeatureDocs =
  | 'projects'
  | 'agents'
  | 'squads'
  | 'daemon-runtimes'
  | 'skills'
  | 'autopilots'
  | 'issue-wakeups'

/** The page's path on the web site of the server. */
export const featureDocsHref = (docs: FeatureDocs, language: string): string =>
  `/docs${docsLocalePrefix(language)}/${docs}`
