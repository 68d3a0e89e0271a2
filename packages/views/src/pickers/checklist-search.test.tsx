/*
 * Checks in a browser that the search props take a row by Enter only when it is the sole match,
 * and that new text replaces the old after Enter or a press on a row.
 */
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { checklistSearch } from './checklist-search.ts'

it('takes the only match by Enter or a press, and lets the next name replace the last one', async () => {
  const toggled: string[] = []
  function Search() {
    const [search, setSearch] = useState('')
    const matches = ['field-notes', 'plain-words', 'plain-tables'].filter((name) => name.includes(search))
    return (
      <>
        <input
          ref={focusOnMount}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          {...checklistSearch(matches, (name) => toggled.push(name))}
        />
        {matches.map((name) => (
          <label key={name}>
            <Checkbox onCheckedChange={() => toggled.push(name)} />
            {name}
          </label>
        ))}
      </>
    )
  }
  await render(<Search />)
  // Enter does nothing in the empty field or for 'plain', which matches two names. Adding '-w'
  // leaves plain-words. Its text is then selected, so 'field' replaces it, and 'none' matches
  // nothing.
  await userEvent.keyboard('{Enter}plain{Enter}-w{Enter}field{Enter}none{Enter}')
  expect(toggled).toEqual(['plain-words', 'field-notes'])

  await userEvent.keyboard('{Control>}a{/Control}tables')
  await page.getByText('plain-tables').click()
  // Finds plain-words only if the press made 'words' replace 'tables'; the joined text
  // 'tableswords' would match nothing.
  await userEvent.keyboard('words{Enter}')
  expect(toggled.slice(2)).toEqual(['plain-tables', 'plain-words'])
})
