import { markStarPromptStarred } from '@quorvel/core/issues/star-prompt.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { openExternal } from '../platform/open-external.ts'

const logger = createLogger('star-prompt')

/** Opens the public repository and records the click on the server, so that the user is not asked again. */
export function openRepositoryToStar(repositoryUrl: string): void {
  openExternal(repositoryUrl)
  markStarPromptStarred().catch((error: unknown) => logger.warn('failed to record star click', error))
}
