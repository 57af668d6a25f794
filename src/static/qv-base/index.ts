/** Pictures of the static-file host that pages of several features draw. */
import { hostPicture } from '@/utils/pictures'

const head = (name: string) => hostPicture(`/vazaviv/vorane/aicard-visitor/img-head-${name}.png`)

/** A face without and with a voice. */
export const audioImgs: Record<number, string> = { 0: head('not-voice'), 1: head('has-voice') }
