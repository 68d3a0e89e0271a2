import { Children, isValidElement, type ComponentProps, type ReactElement, type ReactNode } from 'react'
import { Attachment } from '../../editor/attachments/attachment.tsx'
import { mentionText } from '../../editor/schema/mention.ts'
import { RichMath } from '../rich-math.tsx'
import { RichMention } from '../rich-mention.tsx'

/** The cells of a table as React nodes and as plain text. */
export interface RichTableModel {
  header: readonly ReactNode[]
  rows: readonly (readonly ReactNode[])[]
  headerText: readonly string[]
  rowText: readonly (readonly string[])[]
}

type Element = ReactElement<{ children?: ReactNode }>
const elementsIn = (children: ReactNode): Element[] =>
  Children.toArray(children).filter((child): child is Element => isValidElement(child))

/** Returns the text of a cell. Some components create their text only when they render, so it is taken from their props. */
function textOf(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node)
  if (Array.isArray(node)) return node.map(textOf).join('')
  if (!isValidElement<{ children?: ReactNode }>(node)) return ''
  const { type, props } = node
  if (type === RichMention) return mentionText(props as ComponentProps<typeof RichMention>)
  if (type === RichMath) return (props as ComponentProps<typeof RichMath>).expression
  if (type === Attachment) {
    const { attachment } = props as ComponentProps<typeof Attachment>
    return (attachment.kind === 'record' ? attachment.attachment.filename : attachment.filename) ?? ''
  }
  return textOf(props.children)
}

/** Reads the model from a table that the Markdown renderer has created. */
export function readTableModel(children: ReactNode): RichTableModel {
  const model = {
    header: [] as ReactNode[],
    rows: [] as ReactNode[][],
    headerText: [] as string[],
    rowText: [] as string[][],
  }
  for (const section of elementsIn(children))
    for (const row of elementsIn(section.props.children)) {
      const cells = elementsIn(row.props.children).map((cell) => cell.props.children)
      const texts = cells.map((cell) => textOf(cell).trim())
      if (section.type === 'thead') {
        model.header = cells
        model.headerText = texts
      } else {
        model.rows.push(cells)
        model.rowText.push(texts)
      }
    }
  return model
}
