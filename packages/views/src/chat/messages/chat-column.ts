/** The column in which a chat's messages, banners and composer are lined up. */
export const CHAT_COLUMN = 'mx-auto w-full max-w-2xl'
/** The room at both sides of the column in a narrow window. */
export const CHAT_GUTTER = 'px-4'
