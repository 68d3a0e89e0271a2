import '@quorvel/ui/styles.css'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { applyAwarenessUpdate, Awareness, encodeAwarenessUpdate } from 'y-protocols/awareness'
import { createRelativePositionFromTypeIndex, Doc, type XmlElement, type XmlText } from 'yjs'
import { COLLAB_FIELD } from '../../editor/schema/codec.ts'
import { createDocumentCodec } from '../../editor/schema/create-document-codec.ts'
import { mountEditor } from '../../editor/testing/mount-editor.ts'
import { show } from '../pickers/pickers.test-support.tsx'
import { IssueHeader } from './issue-header.tsx'

const ada = { id: 'ada', name: 'Ada', color: '#8a3ffc', kind: 'member' as const }

/** Mounts a long description in which Ada's caret is in the given line. */
function mountLiveDescription(line: number) {
  const text = Array.from({ length: 900 }, (_, index) => `Line ${index} ends.`).join('\n\n')
  const document = createDocumentCodec().createYDoc(text)
  const [own, adas] = [new Awareness(document), new Awareness(new Doc())]
  onTestFinished(() => [own, adas].forEach((awareness) => awareness.destroy()))
  const paragraph = document.getXmlFragment(COLLAB_FIELD).get(line) as XmlElement
  const caret = createRelativePositionFromTypeIndex(paragraph.get(0) as XmlText, 4)
  adas.setLocalState({ user: ada, cursor: { anchor: caret, head: caret } })
  const user = { id: 'mira', name: 'Mira', color: '#059669' }
  const { element } = mountEditor('', { collaboration: { document, provider: { awareness: own }, user } })
  applyAwarenessUpdate(own, encodeAwarenessUpdate(adas, [adas.clientID]), 'far')
  Object.assign(element.style, { height: '500px', overflow: 'auto' })
  return element
}

it('scrolls to a colleague’s caret far down in a long description', async () => {
  const scroller = mountLiveDescription(600)
  await show(
    <IssueHeader
      issue={makeIssue({ id: 'i' })}
      update={async () => {}}
      timeline={{ current: { scroller, jumpTo() {} } }}
      presence={{
        collaborators: [{ ...ada, key: 1, editing: true }],
        locate: () => undefined,
        watchCarets: () => () => {},
      }}
      sidebar={undefined}
    />,
  )
  await page.getByRole('button', { name: '1 here' }).click()
  await page.getByRole('button', { name: /Ada/ }).click()
  await expect.element(page.getByText(/^Line.*600 ends\.$/)).toBeInViewport()
})
