/*
 * Saves the content of a live text where it belongs: as the description of an issue if the name
 * leads to one, otherwise as the text of an existing document.
 */
import { longText, readFields } from '../engine/fields.ts'
import { updateIssue } from '../issues/edit.ts'
import { docs, updateDoc } from './docs.ts'
import { issueOfText, type StoreLiveText } from './live-text.ts'

export const storeLiveText: StoreLiveText = (by, name, content) => {
  const issueId = issueOfText(name)
  if (issueId !== undefined) {
    updateIssue(by, issueId, { description: content })
    return
  }
  const held = docs.find(by.store, name)
  if (!held) return
  readFields({ content: longText }, { content }, true)
  updateDoc(by, held, { base_revision: held.revision, content }, { isTogether: true })
}
