// placeholder: the changes of the latest version, as cards
export const WhatsNewDeck = () => null
