import { RichContent, type RichContentProps } from './rich-content.tsx'

export type ReadonlyContentProps = Pick<RichContentProps, 'content' | 'attachments' | 'className'>

/** A settled text at the usual density. */
export const ReadonlyContent = (props: ReadonlyContentProps) => <RichContent {...props} />
