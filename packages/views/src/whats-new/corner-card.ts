import { cn } from '@quorvel/core/lib/cn.ts'

/** Position of a card in the page's bottom-right corner. `useSessionPromptStore` decides which prompt may use the corner. */
export const CORNER_CARD_CLASS = cn(
  'absolute right-(--chat-launcher-inset,1rem) bottom-(--chat-launcher-inset,1rem) z-20 w-[min(23.75rem,100%-2*var(--chat-launcher-inset,1rem))]',
  // Above the button of the floating chat, which narrow windows show in the same corner.
  'max-md:in-[[data-slot=main-canvas]:has(>*>[data-slot=chat-launcher])]:bottom-[calc(var(--chat-launcher-inset,1rem)+var(--chat-launcher-size,2.75rem)+0.75rem)]',
  // Hidden while a notification is open, because the card would cover its buttons.
  'in-[[data-slot=main-canvas]:has([data-inbox-bar])]:hidden',
)
