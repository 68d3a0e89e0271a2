/*
 * Uploads one small CSV file to an issue, then reads it back through each way of listing and
 * downloading it. The upload must come first, because the other lines need its id or expect it in
 * the list.
 */
import { expect } from 'vitest'
import { type At, aText, has, line } from './line.ts'

/**
 * Read when a line runs, after the upload has been stored.
 */
const file = ({ kept }: At) => kept('file').id
/**
 * Checks only the type, not the content.
 */
const bytes = expect.any(Blob) as unknown

/** Files attached to issues, comments and chats. */
export const files = [
  line(
    'uploadFile',
    ({ issue }) => [new File(['a,b\n1,2\n'], 'table.csv', { type: 'text/csv' }), { issueId: issue.id }],
    has({ filename: 'table.csv', content_type: 'text/csv', size_bytes: 8, url: aText }),
    'file',
  ),
  line('listIssueAttachments', ({ issue }) => [issue.id], [has({ filename: 'table.csv' })]),
  line('getAttachment', (at) => [file(at), { workspaceId: at.workspace.id }], has({ download_url: aText })),
  line('getAttachmentForDownload', (at) => [file(at)], has({ download_url: aText })),
  line('getAttachmentTextContent', (at) => [file(at)], { text: 'a,b\n1,2\n', originalContentType: 'text/csv' }),
  line('getAttachmentBlob', (at) => [file(at)], bytes),
  line('getAttachmentOriginalBlob', (at) => [file(at)], bytes),
  line('getAttachmentThumbnailBlob', (at) => [file(at)], bytes),
]
