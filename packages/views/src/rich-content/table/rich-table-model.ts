import { Children, isValidElement, type ReactElement, type ReactNode } from 'react'

/** A table for its frame: what its cells show, and their plain texts. */
export interface RichTableModel {
  header: readonly ReactNode[]
  rows: readonly (readonly ReactNode[])[]
  headerText: readonly string[]
  rowText: readonly (readonly string[])[]
}

type Element = ReactElement<{ children?: ReactNode; alt?: string }>
const elementsIn = (children: ReactNode): Element[] =>
  Children.toArray(children).filter((child): child is Element => isValidElement(child))

function textOf(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node)
  if (Array.isArray(node)) return node.map(textOf).join('')
  return isValidElement<{ children?: ReactNode }>(node) ? textOf(node.props.children) : ''
}

/** Of a table that the Markdown renderer has drawn. */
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
