// placeholder: the notice that a newer version is ready to install
export const UpdateNotification = () => null
