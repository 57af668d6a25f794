/** Callers write "null" or "undefined" into the route for a customer without a group. */
export const jointGroupId = (text: string) => (['', 'null', 'undefined'].includes(text) ? undefined : text)
