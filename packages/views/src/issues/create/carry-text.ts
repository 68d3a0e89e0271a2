import type { OpenIssueDraft } from '@quorvel/core/drafts/issue-draft-store.ts'
import type { CreateMode } from './create-mode-store.ts'

const textsOf = (draft: OpenIssueDraft) => {
  const { manual, agent } = draft.get()
  const title = manual.title.trim()
  const description = manual.description.trim()
  return { title, description, manual: [title, description].filter(Boolean).join('\n\n'), agent: agent.prompt.trim() }
}

/**
 * Carries the text over to the other mode, unless there is another text already. A text that was carried over before and
 * hasn't changed since is replaced.
 */
export function carryText(draft: OpenIssueDraft, to: CreateMode): void {
  const { title, description, manual, agent } = textsOf(draft)
  // The prompt becomes the description, so a form with only a title has room for it.
  const [text, replaced] = to === 'agent' ? [manual, agent] : [agent, description && manual]
  const { carriedTexts = [] } = draft.get().shared
  const isOutdated = carriedTexts.includes(replaced) && !carriedTexts.includes(text)
  if (!text || (replaced && !isOutdated)) return

  if (to === 'agent') draft.setAgent({ prompt: text })
  // The prompt usually begins with the title, which the form has already.
  else
    draft.setManual({ description: `${text}\n\n`.startsWith(`${title}\n\n`) ? text.slice(title.length).trim() : text })
  const carried = textsOf(draft)
  draft.setShared({ carriedTexts: [carried.manual, carried.agent] })
}
