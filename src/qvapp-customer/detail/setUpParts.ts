import type { CustomerDetail } from './context'
import type { DetailPart } from './detailParts'

export const detailParts = Object.values(
  import.meta.glob<DetailPart>(['./parts/*.ts', '!./parts/*.test.ts'], { eager: true, import: 'default' }),
)
/** Runs what lies in `parts/`, each in the set-up of the page. */
export const setUpParts = (detail: CustomerDetail) => detailParts.forEach(setUp => setUp(detail))
