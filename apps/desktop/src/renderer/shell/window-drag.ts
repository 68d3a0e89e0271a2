/** The window can be moved by it. Below it nothing takes a press, except what is exempted. */
export const dragsWindow = '[-webkit-app-region:drag]'
export const exemptFromDrag = '[-webkit-app-region:no-drag]'
