// placeholder: the card itself
export const MemberProfileCard = ({ userId }: { userId: string }) => <span data-actor={userId} />
