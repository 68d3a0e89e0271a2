import { isAllowedFileCardHref } from '@quorvel/ui/markdown/file-cards.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import type { JSONContent } from '@tiptap/core'
import { createElement, Fragment, type ReactNode } from 'react'
import { Attachment } from '../editor/attachments/attachment.tsx'
import type { FileCardAttributes, ImageAttributes, MentionAttributes } from '../editor/schema/attributes.ts'
import { formatSlashCommandLabel } from '../editor/schema/slash-command.ts'
import { RichCodeBlock } from './rich-code-block.tsx'
import { RichMath } from './rich-math.tsx'
import { RichMention } from './rich-mention.tsx'

const children = (nodes: JSONContent[] | undefined, draw: (node: JSONContent) => ReactNode): ReactNode =>
  nodes?.map((node, at) => <Fragment key={at}>{draw(node)}</Fragment>)

const markTags = { bold: 'strong', italic: 'em', strike: 's', code: 'code', highlight: 'mark' } as const

function withMarks(content: ReactNode, marks: JSONContent['marks'] = []): ReactNode {
  return marks.reduceRight<ReactNode>((drawn, { type, attrs }) => {
    if (type === 'link') {
      const href = String(attrs?.['href'] ?? '')
      return (
        <a href={isSafeAddress(href) ? href : undefined} title={attrs?.['title'] ?? undefined}>
          {drawn}
        </a>
      )
    }
    const tag = markTags[type as keyof typeof markTags]
    return tag ? createElement(tag, null, drawn) : drawn
  }, content)
}

function drawInline({ type, text, marks, attrs }: JSONContent): ReactNode {
  switch (type) {
    case 'text':
      return withMarks(text, marks)
    case 'hardBreak':
      return <br />
    case 'mention':
      return withMarks(<RichMention {...(attrs as MentionAttributes)} />, marks)
    case 'slashCommand':
      return withMarks(<span className="slash-command">/{formatSlashCommandLabel(attrs?.['label'])}</span>, marks)
    default:
      return null
  }
}

function drawBlock({ type, attrs = {}, content }: JSONContent): ReactNode {
  switch (type) {
    case 'paragraph':
      return <p>{content ? children(content, drawInline) : <br />}</p>
    case 'heading':
      return createElement(`h${attrs['level']}`, null, children(content, drawInline))
    case 'blockquote':
      return <blockquote>{drawBlocks(content)}</blockquote>
    case 'bulletList':
      return <ul>{children(content, drawItem)}</ul>
    case 'orderedList':
      return <ol start={attrs['start']}>{children(content, drawItem)}</ol>
    case 'taskList':
      return <ul data-type="taskList">{children(content, drawTask)}</ul>
    case 'codeBlock':
      return <RichCodeBlock code={content?.[0]?.text ?? ''} language={attrs['language'] ?? undefined} />
    case 'horizontalRule':
      return <hr />
    case 'blockMath':
      return <RichMath expression={attrs['expression']} />
    case 'table':
      return (
        <div className="tableWrapper">
          <table>
            <tbody>
              {children(content, ({ content: cells }) => (
                <tr>{children(cells, drawCell)}</tr>
              ))}
            </tbody>
          </table>
        </div>
      )
    case 'image': {
      const { src, alt, width, height } = attrs as ImageAttributes
      const size = width && height ? { width, height } : {}
      return (
        <Attachment attachment={{ kind: 'url', forceKind: 'image', url: src ?? '', filename: alt ?? '', ...size }} />
      )
    }
    case 'fileCard': {
      const { href, filename } = attrs as FileCardAttributes
      return <Attachment attachment={{ kind: 'url', url: isAllowedFileCardHref(href) ? href : '', filename }} />
    }
    default:
      return null
  }
}

const drawItem = ({ content }: JSONContent) => <li>{drawBlocks(content)}</li>

const textOf = (paragraph: JSONContent | undefined) =>
  paragraph?.content?.map(({ text, attrs }) => text ?? attrs?.['label'] ?? ' ').join('')

const drawTask = ({ attrs, content }: JSONContent) => (
  <li data-checked={attrs?.['checked']}>
    <label>
      <input type="checkbox" checked={attrs?.['checked']} disabled aria-label={textOf(content?.[0])} />
    </label>
    <div>{drawBlocks(content)}</div>
  </li>
)

const drawCell = ({ type, attrs, content }: JSONContent) =>
  createElement(
    type === 'tableHeader' ? 'th' : 'td',
    { style: { textAlign: attrs?.['align'] ?? undefined } },
    drawBlocks(content),
  )

export const drawBlocks = (content: JSONContent[] | undefined): ReactNode => children(content, drawBlock)
