/** Page size of the dialog that adds an app to an agent. */
export const APP_PAGE_SIZE = 50
