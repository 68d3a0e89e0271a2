/*
 * Checks how a skill's origin is read and how the versions in its history are labelled. The origin
 * cases chain both readers, so the address comes from the normalised origin, and the labels are
 * rendered with the real English texts.
 */
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { I18nProvider } from '../i18n/i18n-provider.tsx'
import english from '../locales/en.ts'
import { originSourceUrl, readOrigin } from './skill-origin.ts'
import { useSourceLabel } from './use-source-label.ts'

// A missing origin and an empty type both become "manual", while an unknown type is kept.
// Addresses are trimmed, and a scheme other than http or https gives undefined.
it.each([
  [undefined, 'manual', undefined],
  [{ type: '' }, 'manual', undefined],
  [{ type: 'github', source_url: ' https://code.example/skill ' }, 'github', 'https://code.example/skill'],
  [{ type: 'github', source_url: 'javascript:alert(1)' }, 'github', undefined],
  [{ type: 'new here' }, 'new here', undefined],
])('reads the origin %j as %s from %s', (origin, type, address) => {
  const read = readOrigin({ origin })
  expect([read.type, originSourceUrl(read)]).toEqual([type, address])
})

it('says what made each version', async () => {
  // A restore without a version number and an unknown source both end up as "Edited".
  const versions: [string, number | null][] = [
    ['baseline', null],
    ['restore', 3],
    ['restore', null],
    ['something new', null],
  ]
  function History() {
    const labelOf = useSourceLabel()
    return versions.map(([source, restored_from_version]) => labelOf({ source, restored_from_version })).join('; ')
  }
  const { container } = await render(
    <I18nProvider locale="en" resources={{ en: english }}>
      <History />
    </I18nProvider>,
  )
  expect(container.textContent).toBe('Initial version; Restored from version 3; Edited; Edited')
})
