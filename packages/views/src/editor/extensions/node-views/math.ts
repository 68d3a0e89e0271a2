import { BlockMathSchema, InlineMathSchema } from '../../schema/math.ts'

// placeholder: typeset formulas
export const BlockMathExtension = BlockMathSchema
export const InlineMathExtension = InlineMathSchema
