/** In pixels. */
export const ROW_HEIGHT = 36
/** A band of months over a band of days. */
export const HEADER_HEIGHT = 56
export const LEFT_COL_WIDTH = 320
/** Between the names of the issues and today, when the chart opens. */
export const ROOM_BEFORE_TODAY = 240
