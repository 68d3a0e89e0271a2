import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import { expect, it } from 'vitest'
import { isOwnOrigin, resolveAttachmentLinkId } from './attachment-link.ts'
import { normalize } from './attachment-input.ts'
import { fileIcon, isDocumentFile } from './file-icon.tsx'
import {
  absolutizeAPIPath,
  absolutizeMediaURL,
  capabilityExpiresAt,
  pickInlineMediaURL,
  resolveLegacyLocalMediaURL,
  storageURLMatchesCdnDomain,
} from './media-addresses.ts'

setApiInstance(new ApiClient('https://api.example/'))

const id = '0a1b2c3d-1111-4222-8333-444455556666'
const stable = `/api/attachments/${id}/download`
const legacy = `/uploads/workspaces/9a1b2c3d-1111-4222-8333-444455556666/${id}.png`

it.each([
  [absolutizeMediaURL, '/a.png', 'https://api.example/a.png'],
  [absolutizeMediaURL, 'BLOB:x', 'BLOB:x'],
  [absolutizeAPIPath, '//elsewhere.example/a', '//elsewhere.example/a'],
  [resolveLegacyLocalMediaURL, legacy, `https://api.example${stable}`],
  [resolveLegacyLocalMediaURL, '/uploads/other.png', '/uploads/other.png'],
])('%o makes %s loadable', (make, address, result) => {
  expect(make(address)).toBe(result)
})

it.each([
  ['/api/attachments/1/signed-download?sig=a&exp=12', 12_000],
  ['https://api.example/api/attachments/1/signed-download?sig=a&exp=12', 12_000],
  ['/api/attachments/1/signed-download?sig=a&exp=0', undefined],
  ['/api/attachments/1/signed-download?exp=12', undefined],
  ['/api/attachments/1/2/signed-download?sig=a&exp=12', undefined],
])('%s expires at %s', (address, time) => {
  expect(capabilityExpiresAt(address)).toBe(time)
})

it.each([
  {
    why: 'a signed address',
    file: { download_url: 'https://s.example/a?x-amz-signature=1' },
    picked: 'https://s.example/a?x-amz-signature=1',
  },
  { why: 'the stable address of an old upload', file: { url: legacy }, picked: stable },
  {
    why: 'an open CDN',
    file: { url: 'https://cdn.example/a.png', markdown_url: stable },
    picked: 'https://cdn.example/a.png',
  },
  {
    why: 'what a text links to, where the CDN is signed',
    isSigned: true,
    file: { url: 'https://cdn.example/a.png', markdown_url: stable },
    picked: stable,
  },
  { why: 'the last resort', file: {}, picked: 'fallback' },
])('picks $why', ({ file, picked, isSigned = false }) => {
  expect(pickInlineMediaURL({ id, url: '', ...file }, 'fallback', 'CDN.example.', isSigned)).toBe(picked)
  expect(storageURLMatchesCdnDomain('https://cdn.example/a.png?Expires=1', 'cdn.example')).toBe(false)
})

it('takes what a text says of a file before what its record says', () => {
  const record = { id, url: stable, filename: 'a.png', content_type: 'image/png', width: 10.4, height: 20 }
  const state = (more: object) => normalize({ kind: 'url', url: stable, ...more }, () => record, '', false)
  expect(state({})).toMatchObject({ filename: 'a.png', attachmentId: id, width: 10, height: 20 })
  expect(state({ filename: 'b', width: 5 })).toMatchObject({ filename: 'b', width: 5, height: undefined })
})

const context = {
  appOrigin: 'https://app.example',
  attachmentPublicUrl: 'https://files.example',
  cdnDomain: 'cdn.example',
  attachments: [{ id: 'known', filename: 'x', url: `https://elsewhere.example${stable}` }],
}

it.each([
  [stable, id],
  [`https://api.example${stable}`, id],
  [`https://other.example${stable}`, undefined],
  [`https://elsewhere.example${stable}`, 'known'],
  [`https://cdn.example/2026/${id}.pdf?Signature=1`, id],
  ['https://app.example/acme/issues', undefined],
  ['', undefined],
])('finds the file of the link %s: %s', (href, found) => {
  expect(resolveAttachmentLinkId(href, context)).toBe(found)
})

it('trusts no address that only looks like one of this deployment', () => {
  expect(
    ['//app.example/a', 'https://me@app.example/a', 'https://app.example:444/a', 'x'].some((href) =>
      isOwnOrigin(href, context),
    ),
  ).toBe(false)
})

it('tells files apart by their icons', () => {
  const names = ['a.CSV', 'a.tar.gz', 'a.xlsx', 'a.ts', 'a.docx', 'a.bin'].map((name) => fileIcon('', name).displayName)
  expect(names).toEqual(['FileSpreadsheet', 'FileArchive', 'FileSpreadsheet', 'FileCode', 'FileText', 'File'])
  expect([isDocumentFile('', 'a.key'), isDocumentFile('', 'a.zip')]).toEqual([true, false])
})
