import { AppConfig } from '@/config/baseUrl'

/** The address of a picture on the static-file host. */
export const hostPicture = (path: string) => AppConfig.oss + path

const faces = '/vazaviv/vorane/ivorane-base/face-'

/** Nobody in particular, a man, a woman; the first stands wherever a face is missing. */
export const defFaces = ['unknown', 'man', 'girl'].map(name => hostPicture(`${faces}${name}@2x.png`))

const genderFace = (name: string) => hostPicture(`/vazaviv/vorane/base-avatar/face-${name}.png`)

const genderFaces: Record<number, string> & { default: string } = {
  1: genderFace('man'),
  2: genderFace('girl'),
  default: genderFace('unknown'),
}

export const faceOfGender = (gender: unknown) =>
  genderFaces[parseInt(String(gender), 10)] ?? genderFaces.default

/** Records hold a picture as its address or as a file. */
export const pictureOf = (avatar: any): string | undefined =>
  typeof avatar === 'string' ? avatar : avatar?.url

const recordingIcon = (name: string) => hostPicture(`/vazaviv/vorane/${name}.png`)

export const recordingIcons = {
  head: recordingIcon('face-unknown@2x'),
  exchange: recordingIcon('exchange'),
  refresh: recordingIcon('uni-refresh'),
  voice: recordingIcon('voice'),
  loc: recordingIcon('location'),
  locOn: recordingIcon('location-on'),
  audio: recordingIcon('audio'),
  audioGrey: recordingIcon('audio-gray'),
  play: recordingIcon('uni-play'),
  pause: recordingIcon('uni-suspend'),
  valid0: recordingIcon('valid0'),
  valid1: recordingIcon('valid1'),
}

/** Marks what came from the outside CRM. */
export const crmLogo = hostPicture('/vazaviv/vorane/vorane-crm-logo.png')

export const searchIconPath = '/static/vorenza/images/search@2x.png'
export const backArrowIcon = '/static/images/arrow-icon-left@2x.png'
