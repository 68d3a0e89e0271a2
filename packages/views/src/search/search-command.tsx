// placeholder: the command palette
export const SearchCommand = () => null
