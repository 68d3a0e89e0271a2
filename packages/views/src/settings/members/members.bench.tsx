import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { createRoot } from 'react-dom/client'
import { drawn, rest } from '../../testing/frames.ts'
import { member, openFen } from '../settings.test-support.tsx'
import MembersTab from './members-tab.tsx'

export interface MembersFigures {
  /** Time from mounting the tab until its first paint, in ms. */
  open: number
  /** The longest time that a keystroke in the search field takes to render, in ms. */
  searchKey: number
}

/** Measures the members tab. Runs in the browser. */
export async function measureMembers({ members = 2000 } = {}): Promise<MembersFigures> {
  useFakeApi({})
  const team = Array.from({ length: members }, (_, index) => member(`p${index}`, 'member', `Person ${index}`))
  const { inWindow } = openFen([member('u1', 'owner', 'Mira'), ...team])
  const place = document.body.appendChild(document.createElement('div'))
  place.dataset['tabScrollRoot'] = ''
  Object.assign(place.style, { height: '100vh', overflowY: 'auto' })
  const root = createRoot(place)
  await rest(300)
  const open = await drawn(() => root.render(inWindow(<MembersTab />)))
  await rest(300)

  const field = place.querySelector('input')!
  // Uses the native setter, because React ignores an input event if the value was set on the element itself.
  const value = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!
  const keys: number[] = []
  for (const text of ['p', 'pe', 'per', 'pers', 'person 1', 'person 19']) {
    keys.push(
      await drawn(() => {
        value.set!.call(field, text)
        field.dispatchEvent(new Event('input', { bubbles: true }))
      }),
    )
    await rest(50)
  }
  root.unmount()
  place.remove()
  return { open, searchKey: Math.max(...keys) }
}
