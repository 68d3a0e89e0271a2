// placeholder: rows that stay in a list while their issue or project is open, and go when the page moves on
export const KeptRowsRelease = (): null => null
