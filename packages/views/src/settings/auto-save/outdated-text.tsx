import { DiscardableText } from '../../editor/unsaved-text/kept-text.tsx'
import type { useKeptEdit } from './use-kept-edit.ts'

/** Shows an edit that couldn't be saved, if the saved text has changed since. The user can copy or discard it. */
export const OutdatedText = ({ text: { outdated } }: { text: Pick<ReturnType<typeof useKeptEdit>, 'outdated'> }) =>
  outdated && (
    <div className="mt-2">
      <DiscardableText text={{ title: '', content: outdated.text }} onDiscard={outdated.discard} />
    </div>
  )
