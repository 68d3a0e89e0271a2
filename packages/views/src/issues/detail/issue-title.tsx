import { useIssueTextDraftStore } from '@quorvel/core/drafts/issue-text-draft-store.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useRef } from 'react'
import { TitleEditor, TitleText } from '../../editor/title-editor.tsx'
import { UnsavedTextNotice } from './texts/unsaved-text-notice.tsx'
import { useTextSaves } from './texts/use-text-saves.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssueTitleProps {
  issue: Issue
  update: UpdateIssueFields
  className: string
}

/** The title, edited in place and saved on blur. */
export function IssueTitle({ issue, update, className }: IssueTitleProps) {
  const { saves, unsaved, problem } = useTextSaves(issue, 'title', update)
  /** The title when editing began. */
  const base = useRef<string | null>(null)
  // The first paint doesn't wait for the editor.
  const isWritable = useIsPainted()

  const write = (text: string) => {
    base.current ??= issue.title
    // Kept as a draft, so that it survives a reload.
    if (unsaved === null) useIssueTextDraftStore.getState().keep(issue.id, 'title', { text, base: base.current })
  }
  const leave = (text: string) => {
    const title = text.trim()
    const from = base.current ?? issue.title
    base.current = null
    if (title !== '' && title !== issue.title) saves.add({ text: title, base: from })
    else if (unsaved === null) useIssueTextDraftStore.getState().drop(issue.id, 'title')
  }
  return (
    <>
      <h1>
        {isWritable ? (
          <TitleEditor isRequired defaultValue={issue.title} className={className} onChange={write} onBlur={leave} />
        ) : (
          <TitleText title={issue.title} className={className} />
        )}
      </h1>
      <UnsavedTextNotice saves={saves} problem={problem} text={unsaved} />
    </>
  )
}
