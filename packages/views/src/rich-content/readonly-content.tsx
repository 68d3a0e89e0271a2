import { RichContent, type RichContentProps } from './rich-content.tsx'

export type ReadonlyContentProps = Pick<RichContentProps, 'content' | 'attachments' | 'className'>

/** Shows a complete text with the default density. */
export const ReadonlyContent = (props: ReadonlyContentProps) => <RichContent {...props} />
