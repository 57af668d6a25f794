import { estateCode } from '../customers'

/** Builds a project's records on first use, so that the back end starts without them. */
export function perEstate<T>(build: (estateId: string) => T): (estateId: string) => T {
  const built = new Map<string, T>()
  return estateId => {
    if (!built.has(estateId)) built.set(estateId, build(estateId))
    return built.get(estateId)!
  }
}

/** An id made of the kind's two digits, the project's two digits and a running number. */
export const makeId = (kind: number, estateId: string, number: number) =>
  `${kind}${estateCode(estateId)}${String(number).padStart(6, '0')}`
