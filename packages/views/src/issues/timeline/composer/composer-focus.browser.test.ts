import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { focusComposerOnceMounted, registerComposerFocus } from './composer-focus.ts'

it('types into the comment box of an issue that is still loading, and into no other', async () => {
  const mount = (issueId: string) => {
    const field = document.body.appendChild(document.createElement('textarea'))
    const unregister = registerComposerFocus(issueId, () => field.focus())
    return { field, unregister }
  }
  focusComposerOnceMounted('1')
  await userEvent.keyboard('Thank')
  const boxes = [mount('1'), mount('1')]
  await userEvent.keyboard('s')
  expect(boxes.map(({ field }) => field.value)).toEqual(['Thanks', ''])
  for (const { field, unregister } of boxes) {
    unregister()
    field.remove()
  }
})
