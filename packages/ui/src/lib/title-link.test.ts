import { expect, it } from 'vitest'
import { titleLinkPayload } from './title-link.ts'

it('a title reads the same in both forms, whatever it holds', () => {
  expect(titleLinkPayload('QRV-7 Cut [draft] <b> & "go"', "https://team.example/acme/issues/QRV-7?by='me'")).toEqual({
    text: `[QRV-7 Cut \\[draft\\] \\<b> & "go"](https://team.example/acme/issues/QRV-7?by='me')`,
    html: '<a href="https://team.example/acme/issues/QRV-7?by=&#39;me&#39;">QRV-7 Cut [draft] &lt;b&gt; &amp; &quot;go&quot;</a>',
  })
})
