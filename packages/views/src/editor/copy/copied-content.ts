import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import { DOMSerializer, type DOMOutputSpec, type Fragment, type Node, type Schema, type Slice } from '@tiptap/pm/model'
import { absolutizeMediaURL } from '../attachments/media-addresses.ts'
import { writeMarkdown } from '../schema/write.ts'

/** Returns the text block that contains everything, if there is one. */
function innerTextblock({ content, openStart, openEnd }: Slice): Node | undefined {
  let [inner, depth] = [content, 0]
  while (inner.childCount === 1 && depth < Math.min(openStart, openEnd)) {
    const only = inner.firstChild!
    if (only.isTextblock) return only
    inner = only.content
    depth += 1
  }
  return undefined
}

const plainBlocks = new Set('paragraph bulletList orderedList taskList listItem taskItem'.split(' '))

/** Whether plain text can show everything but the look of code. */
const isPlain = (node: Node): boolean =>
  node.isInline
    ? node.marks.every(({ type, attrs }) => type.name === 'code' || (node.text && attrs['href']?.endsWith(node.text)))
    : plainBlocks.has(node.type.name) && node.children.every(isPlain)

/** A formula is shown on one line. A line break in it would make a terminal run what comes before. */
const visibleLeaf = (node: Node): string => {
  const text: string = node.type.spec['toText']?.({ node }) ?? ''
  return node.type.name === 'inlineMath' ? text.replace(/\s+/g, ' ') : text
}

function visibleText(node: Node): string {
  const { type, attrs, content } = node
  if (node.inlineContent) return node.textBetween(0, content.size, '', visibleLeaf)
  const texts = node.children.map(visibleText)
  if (type.name.endsWith('Item')) return texts.join('\n')
  return texts
    .map((text, index) => {
      const { checked } = node.child(index).attrs
      const marker = type.name === 'orderedList' ? `${attrs['start'] + index}. ` : '- '
      const box = checked === undefined ? '' : checked ? '[x] ' : '[ ] '
      return marker + box + text.replace(/\n/g, `$&${' '.repeat(marker.length)}`)
    })
    .join('\n')
}

function markdownOf({ nodes, topNodeType }: Schema, content: Fragment): string {
  const isPartOfTable = content.firstChild?.type.name === 'tableRow'
  const markdown = writeMarkdown(
    topNodeType.create(null, isPartOfTable ? nodes['table']!.create(null, content) : content),
  )
  return markdown.replace(/!\[(?:\\.|[^\]\\])*\]\(<?blob:[^)]*\)/g, '').replace(/\n+$/, '')
}

/**
 * Returns the plain text to copy: what is visible, or Markdown if something would be missing. In a terminal, the backticks of a
 * command would run its output, too.
 */
export function copiedText(schema: Schema, slice: Slice): string {
  const textblock = innerTextblock(slice)
  if (textblock) return visibleText(textblock)
  const blocks = slice.content.content
  return blocks.every(isPlain) ? blocks.map(visibleText).join('\n\n') : markdownOf(schema, slice.content)
}

/**
 * Other applications can't load the files of a workspace, so the HTML for them has links with the names. An editor in another
 * workspace uploads the files again.
 */
export function createCopySerializer(schema: Schema): DOMSerializer {
  const nodes = DOMSerializer.nodesFromSchema(schema)
  const linkTo = (address: string, content: DOMOutputSpec): DOMOutputSpec => [
    'a',
    { href: absolutizeMediaURL(address), 'data-workspace': getCurrentWsId() },
    content,
  ]
  const { fileCard, image } = nodes
  return new DOMSerializer(
    {
      ...nodes,
      fileCard: (node) => [
        ...(fileCard!(node) as [string, object]),
        linkTo(node.attrs['href'], node.attrs['filename']),
      ],
      image: (node) => linkTo(node.attrs['src'], image!(node)),
    },
    DOMSerializer.marksFromSchema(schema),
  )
}
