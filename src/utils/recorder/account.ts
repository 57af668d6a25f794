/** Who is signed in. The session tells it at start: a recording is never handed to the next person. */
export const recorderAccount = { id: () => '' }
