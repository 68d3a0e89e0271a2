// placeholder: the card itself
export const SquadProfileCard = ({ squadId }: { squadId: string }) => <span data-actor={squadId} />
