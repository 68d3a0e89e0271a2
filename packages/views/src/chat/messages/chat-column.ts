/** The class names of the column that contains a chat's messages, banners and composer. */
export const CHAT_COLUMN = 'mx-auto w-full max-w-2xl'
/** The padding on both sides of the column. It is only visible in narrow windows. */
export const CHAT_GUTTER = 'px-4'
