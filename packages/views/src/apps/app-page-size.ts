/** Apps that the dialog for adding one lists at first, and with each "show more". */
export const APP_PAGE_SIZE = 50
