/**
 * A card at the bottom right of the page. In narrow windows it stands above the button of the floating chat. Who shows it is settled by
 * `useSessionPromptStore`.
 */
export const CORNER_CARD_CLASS =
  'absolute right-(--chat-launcher-inset,1rem) bottom-(--chat-launcher-inset,1rem) z-20 w-[min(23.75rem,100%-2*var(--chat-launcher-inset,1rem))]'

/** While the button of the floating chat is shown. */
export const ABOVE_CHAT_LAUNCHER_CLASS =
  'max-md:bottom-[calc(var(--chat-launcher-inset,1rem)+var(--chat-launcher-size,2.75rem)+0.75rem)]'
