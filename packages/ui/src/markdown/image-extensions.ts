/** Matches names of image files. Images are displayed instead of being shown as file cards. */
export const IMAGE_EXTS = /\.(?:png|jpe?g|gif|webp|svg|ico|bmp|tiff?)$/i
