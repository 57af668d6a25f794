/** Pictures of the static-file host that pages of several features draw. */
import { hostPicture } from '@/utils/pictures'

const icon = (name: string) => hostPicture(`/field/aicard/${name}.png`)
const head = (name: string) => hostPicture(`/vazaviv/vorane/aicard-visitor/img-head-${name}.png`)

export const btnImgs = {
  radio: icon('radio_default'),
  radioCheck: icon('radio_check'),
  checkbox: icon('checkbox_default'),
  checkboxCheck: icon('checkbox_check'),
  /** Some of what lies below is chosen. */
  checkMiddleCheck: icon('duoxuan_buqueding'),
}

export const nextImg = {
  next: icon('skip-next-fill'),
  pervious: icon('skip-previous-fill'),
  nextGray: icon('skip-next-gray'),
  perviousGray: icon('skip-previous-gray'),
}

/** A face without and with a voice. */
export const audioImgs: Record<number, string> = { 0: head('not-voice'), 1: head('has-voice') }
