/** What may go along with a feedback. */
export type MediaKind = 'image' | 'video'
export interface FeedbackFile {
  path: string
  name: string
  size: number
  type: string
}

const megabyte = 1024 * 1024
export const mediaRules = {
  image: {
    most: 4,
    largest: 10 * megabyte,
    endings: /\.(?:jpe?g|gif|png|svg|webp|jfif|bmp|dpg)$/i,
    wrongFormat: '请选择正确的图片格式（jpg、png、gif等）',
    tooLarge: '上传的图片大小不超过10M',
  },
  video: {
    most: 1,
    largest: 180 * megabyte,
    endings: /\.(?:mp4|mpe?g|dat|asf|avi|rm|rmvb|mov|wmv|flv|mkv|m3u8)$/i,
    wrongFormat: '请选择正确的视频格式（mp4、avi、mov等）',
    tooLarge: '上传的视频大小不超过180M',
  },
}

const isOfKind = (kind: MediaKind) => (name: string, type: string) =>
  type ? type.startsWith(`${kind}/`) : mediaRules[kind].endings.test(name)
export const isImageFile = isOfKind('image')
export const isVideoFile = isOfKind('video')

/** The files that may be sent, and what is wrong with the others: the last word is the one that stays. */
export function sortOut(kind: MediaKind, files: FeedbackFile[]) {
  const rules = mediaRules[kind]
  const fits = (file: FeedbackFile) => isOfKind(kind)(file.name || file.path, file.type)
  const problems = [
    files.some(file => !fits(file)) && rules.wrongFormat,
    files.some(file => fits(file) && file.size > rules.largest) && rules.tooLarge,
  ].filter((problem): problem is string => Boolean(problem))
  return { accepted: files.filter(file => fits(file) && file.size <= rules.largest), problems }
}
