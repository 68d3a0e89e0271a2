/** Props of a Base UI component, with `className` limited to a string. */
export type PlainClass<Props> = Omit<Props, 'className'> & { className?: string }
