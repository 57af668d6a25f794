/*
 * Turns a follow type code into its label, or '未知' without one.
 */
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'

export const followTypeLabel = (code?: number | string | null) =>
  customerEnums.followType[code ?? ''] ?? '未知'
