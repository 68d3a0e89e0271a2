import { canDeleteWorkOf, type Deleter } from '../agents/permissions.ts'
import type { DocFolder, DocSummary } from '../api/endpoints/docs.ts'

export const canDeleteDoc = (
  { createdByType, createdById }: Pick<DocSummary | DocFolder, 'createdByType' | 'createdById'>,
  ...deleter: Deleter
): boolean => canDeleteWorkOf({ type: createdByType === 'member' ? 'member' : 'agent', id: createdById }, ...deleter)
