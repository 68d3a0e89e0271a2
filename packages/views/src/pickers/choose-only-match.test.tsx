/*
 * Checks in a browser that the Enter handler takes only a sole match and then lets typing start a
 * new search.
 */
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { chooseOnlyMatch } from './choose-only-match.ts'

it('takes the only match by Enter, and lets the next name replace the last one', async () => {
  const toggled: string[] = []
  function Search() {
    const [search, setSearch] = useState('')
    const matches = ['field-notes', 'plain-words', 'plain-tables'].filter((name) => name.includes(search))
    return (
      <input
        ref={focusOnMount}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
        onKeyDown={chooseOnlyMatch(matches, (name) => toggled.push(name))}
      />
    )
  }
  await render(<Search />)
  // Enter after 'plain' must leave the text unselected, since '-w' has to extend it. After the
  // match, 'field' must replace 'plain-w', because 'plain-wfield' would match nothing.
  await userEvent.keyboard('{Enter}plain{Enter}-w{Enter}field{Enter}none{Enter}')
  expect(toggled).toEqual(['plain-words', 'field-notes'])
})
