export class Refusal extends Error {
  constructor(
    readonly code: string | number,
    readonly msg: string,
    readonly more: { data?: unknown; status?: number } = {},
  ) {
    super(msg)
  }
}

/** Ends the request with another code than "0"; the status stays 200 unless given. */
export function refuse(
  code: string | number,
  msg: string,
  more?: { data?: unknown; status?: number },
): never {
  throw new Refusal(code, msg, more)
}
