/** Texts with such a word get the class `long-word`, because the browser can need minutes to break it into lines otherwise. */
export const longWord = /\S{1000}/
