import { useMutation } from '@tanstack/react-query'
import { api } from '../api/client.ts'

export const useCreateFeedback = () =>
  useMutation({ mutationFn: (feedback: Parameters<typeof api.createFeedback>[0]) => api.createFeedback(feedback) })
