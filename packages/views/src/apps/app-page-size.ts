/** Rows that the "add app" dialog shows at first and adds with each "show more". */
export const APP_PAGE_SIZE = 50
