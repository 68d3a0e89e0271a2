// placeholder: the chat that floats over every page
export const FloatingChat = () => null
