import { Table, TableCell, TableHeader, TableRow } from '@tiptap/extension-table'

export const TableSchema = Table.configure({ resizable: false, renderWrapper: true })
export const TableRowSchema = TableRow

// What a cell of a Markdown table can hold. Lists or code in a cell would be lost when the text is saved.
const content = '(paragraph | image)+'
export const TableHeaderSchema = TableHeader.extend({ content })
export const TableCellSchema = TableCell.extend({ content })
