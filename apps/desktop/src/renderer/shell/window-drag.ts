/** Makes an element move the window. Elements below it receive no clicks unless they are exempted. */
export const dragsWindow = '[-webkit-app-region:drag]'
export const exemptFromDrag = '[-webkit-app-region:no-drag]'
