import { markStarPromptStarred } from '@quorvel/core/issues/mutations/star-prompt.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { openExternal } from '../platform/open-external.ts'

const logger = createLogger('star-prompt')

/** Opens the public repository, and has the server remember it, so that the person is not asked again. */
export function openRepositoryToStar(repositoryUrl: string): void {
  openExternal(repositoryUrl)
  markStarPromptStarred().catch((error: unknown) => logger.warn('failed to record star click', error))
}
