// placeholder: the question where somebody heard of the product
export const SourceBackfillModal = () => null
