/** All sizes are in pixels. */
export const ROW_HEIGHT = 36
/** The header consists of a row with months and a row with days. */
export const HEADER_HEIGHT = 56
export const LEFT_COL_WIDTH = 320
/** The distance between the column with the titles and today when the chart opens. */
export const ROOM_BEFORE_TODAY = 240
