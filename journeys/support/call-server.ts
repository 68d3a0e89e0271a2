/**
 * Sends a request such as "PATCH /api/issues/LRK-482" to the server with a user's token, as a program outside the
 * application would. Returns the response's JSON, and throws if the server refuses.
 */
export async function callServer<Answer = unknown>(
  { url, token }: { url: string; token: string },
  line: string,
  body?: object,
): Promise<Answer> {
  const [method = '', path = ''] = line.split(' ')
  const isForm = body instanceof FormData
  const response = await fetch(url + path, {
    method,
    headers: {
      authorization: `Bearer ${token}`,
      'x-workspace-slug': 'larkfield',
      ...(body && !isForm && { 'content-type': 'application/json' }),
    },
    ...(body && { body: isForm ? body : JSON.stringify(body) }),
  })
  const text = await response.text()
  if (!response.ok) throw new Error(`${line}: ${response.status} ${text}`)
  return (text ? JSON.parse(text) : undefined) as Answer
}
