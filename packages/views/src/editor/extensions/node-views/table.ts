import { TableSchema } from '../../schema/table.ts'

// placeholder: a table in its frame with controls
export const TableExtension = TableSchema
