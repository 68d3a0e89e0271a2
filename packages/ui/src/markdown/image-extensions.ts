export const IMAGE_EXTS = /\.(?:png|jpe?g|gif|webp|svg|ico|bmp|tiff?)$/i
