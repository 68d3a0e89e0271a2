/** The headless kit's properties, with the class name as a plain text. */
export type PlainClass<Props> = Omit<Props, 'className'> & { className?: string }
