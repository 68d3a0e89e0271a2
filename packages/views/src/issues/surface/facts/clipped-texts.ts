/**
 * Class for rows and cards. Truncated texts use `overflow: hidden`, for which the browser keeps a scroll container and
 * a layer each. With hundreds of rows this slows down scrolling, so this class changes them to `overflow: clip`.
 */
export const CLIPPED_TEXTS = '[&_.truncate]:min-w-0 [&_.truncate]:overflow-clip'
