/*
 * Adds the translated retry label to the general section failure; the text and the retry callback
 * pass straight through.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ObjectSectionFailure } from '../../layout/object-page/object-section.tsx'

export function SectionFailure(props: { text: string; onRetry: () => void }) {
  const { t } = useT('autopilots')
  return <ObjectSectionFailure retryLabel={t(($) => $.page.retry)} {...props} />
}
