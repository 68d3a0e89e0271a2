const emoji = /^(?:\p{RGI_Emoji}|\p{Extended_Pictographic}\uFE0F?)$/v

/** Whether a text is a single emoji. Other clients can send whole sentences as reactions or icons, which could look like our own text. */
export const isEmoji = (text: string): boolean => emoji.test(text)
