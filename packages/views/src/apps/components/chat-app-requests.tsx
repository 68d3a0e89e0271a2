/** What an agent asks for in a chat: access to an outside app. */
// placeholder: the pending requests as cards, read only while connected apps are switched on
export const ChatAppRequests = (_props: { sessionId: string | null }) => null
