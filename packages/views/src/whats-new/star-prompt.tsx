// placeholder: the quiet request for a star
export const StarPrompt = () => null
