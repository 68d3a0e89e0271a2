import { Table, TableCell, TableHeader, TableRow } from '@tiptap/extension-table'

export const TableSchema = Table.configure({ resizable: false, renderWrapper: true })
export const TableRowSchema = TableRow

// The content that a cell of a Markdown table can represent. Lists or code would be lost when the text is saved.
const content = '(paragraph | image)+'
export const TableHeaderSchema = TableHeader.extend({ content })
export const TableCellSchema = TableCell.extend({ content })
